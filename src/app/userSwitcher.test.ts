/*
 * Checks that a switch to another company asks first while bills are being sent, and happens only
 * if the user agrees. The mocks offer a single target and a sheet whose one row picks itself, so
 * awaiting `openUserSwitcher` runs the whole path from the choice to the switch.
 */
import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test, vi } from 'vitest';
import { useRuns } from '../offline/runs.ts';
import { switchToAccountingUser } from '../session/acting/acting.ts';
import { confirm } from '../ui/dialogs/messages.tsx';
import { openUserSwitcher } from './userSwitcher.tsx';

vi.mock('../session/acting/acting.ts', () => ({
  accountingStack: () => [],
  accountingTargets: () => [{ id: 'adria' }],
  hasWayToAlternativeUser: () => false,
  returnLabel: () => undefined,
  switchToAccountingUser: vi.fn(async () => {}),
}));
vi.mock('../ui/dialogs/messages.tsx', () => ({ confirm: vi.fn() }));
// Rendering to a string is enough here: the mocked row calls `onPick` during it, `close` resolves
// the promise with that way, and the markup is dropped.
vi.mock('../ui/dialogs/sheets.tsx', () => ({
  showDraggableSheet: (render: (close: unknown) => never) => new Promise((close) => renderToStaticMarkup(render(close))),
}));
/** The user picks what they see. */
vi.mock('../ui/dialogs/optionPicker.tsx', () => ({ OptionRow: ({ onPick }: { onPick: () => void }) => onPick() }));

test.each([
  [false, undefined, 'goes there'],
  [true, true, 'goes there'],
  [true, false, 'stays'],
])('bills are being sent: %s. Whoever wants to go to another company, and answers %s, %s', async (documents, answer, end) => {
  useRuns.setState({ documents });
  vi.mocked(confirm).mockReset().mockResolvedValue(answer);
  vi.mocked(switchToAccountingUser).mockClear();
  await openUserSwitcher();
  expect(confirm).toHaveBeenCalledTimes(documents ? 1 : 0);
  expect(switchToAccountingUser).toHaveBeenCalledTimes(end === 'stays' ? 0 : 1);
});
