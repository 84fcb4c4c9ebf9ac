import { expect, test, vi } from 'vitest';
import { secondDisplay } from './secondDisplay.ts';

const soon = (expectation: () => void) => vi.waitFor(expectation, { timeout: 4000 });

test('every display shows what the app shows, also one that opens later', async () => {
  const early = vi.fn();
  secondDisplay.listen(early);
  secondDisplay.show('standby');
  secondDisplay.show('newDocument', { forPayTotal: 12.5 });
  await soon(() =>
    expect(early.mock.calls).toEqual([
      ['standby', undefined],
      ['newDocument', { forPayTotal: 12.5 }],
    ]),
  );
  const late = vi.fn();
  secondDisplay.listen(late);
  await soon(() => expect(late).toHaveBeenCalledWith('newDocument', { forPayTotal: 12.5 }));
});
