import { dprint } from '../reports/log.ts';
import { isSecret } from '../scripts/secrets.ts';
import { failureText } from '../server/failure.ts';
import { isTree, type Steps, type Tree, valueAt } from '../text/records/tree.ts';
import { byKey } from '../text/texts.ts';
import { showManualInputDialog } from '../ui/dialogs/manualInput.tsx';
import { showError } from '../ui/dialogs/messages.tsx';
import { PageFrame } from '../ui/frames/PageFrame.tsx';
import type { PageTable } from '../ui/navigation.tsx';
import { open } from '../ui/navigation.tsx';
import { SettingsNavigationButton } from '../ui/rows/settings.tsx';

declare module '../ui/navigation.tsx' {
  interface PageTable {
    /** Shows `node` of the record `root`, to which `steps` lead. */
    localSettings: PageProps<{ root: Tree; node?: Tree; steps?: Steps }>;
  }
}

/** Shows a record level by level, such as the signed-in user with all that the server says of them except secrets. */
export default function LocalSettingsPage({ root, node = root, steps = [] }: PageTable['localSettings']) {
  return (
    <PageFrame wide title={byKey('local_settings')} subtitle={steps.join('.')}>
      {Object.entries(node).map(([key, value]) => {
        if (isSecret(key)) return null;
        const place = [...steps, key];
        const press = () => (isTree(value) ? open('localSettings', { root, node: value, steps: place }) : tryValue(root, place, value));
        return <SettingsNavigationButton key={key} title={key} onClick={press} />;
      })}
    </PageFrame>
  );
}

/** Nothing is changed: the new value only goes to the log, if there is a place for it. */
async function tryValue(root: Tree, steps: Steps, value: unknown) {
  const text = await showManualInputDialog(byKey('editing_x', steps.at(-1)), {
    baseValue: String(value),
    bottomText: byKey('values_are_only_tried_out'),
  });
  if (text === undefined) return;
  try {
    dprint(steps.join('.'), text, 'instead of', valueAt(root, steps));
  } catch (error) {
    await showError(failureText(error));
  }
}
