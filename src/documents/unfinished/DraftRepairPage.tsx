import AddIcon from '@mui/icons-material/Add';
import SaveIcon from '@mui/icons-material/SaveOutlined';
import WarningIcon from '@mui/icons-material/WarningAmber';
import IconButton from '@mui/material/IconButton';
import { type StoreApi, useStore } from 'zustand';
import { isTree, type Steps, type Tree, valueAt, withValue } from '../../text/records/tree.ts';
import { byKey, messageText } from '../../text/texts.ts';
import { showManualInputDialog } from '../../ui/dialogs/manualInput.tsx';
import { showError } from '../../ui/dialogs/messages.tsx';
import { showOptionPicker } from '../../ui/dialogs/optionPicker.tsx';
import { PageFrame } from '../../ui/frames/PageFrame.tsx';
import type { PageTable } from '../../ui/navigation.tsx';
import { open } from '../../ui/navigation.tsx';
import { SettingsNavigationButton } from '../../ui/rows/settings.tsx';

declare module '../../ui/navigation.tsx' {
  interface PageTable {
    /** A stored draft that can't be read, level by level. Answers its new text. */
    draftRepair: PageProps<DraftRepairProps, string>;
  }
}

interface DraftRepairProps {
  /** All levels change the same draft; only the first one hands it back. */
  draft: StoreApi<Tree>;
  steps?: Steps;
  /** Why it can't be read. */
  damage: string;
}

/** The values of a damaged draft, for somebody who can repair it by hand. */
export default function DraftRepairPage({ draft, steps = [], damage, close }: PageTable['draftRepair']) {
  const root = useStore(draft);
  const node = valueAt(root, steps) as Tree;
  const put = (key: string, value: unknown) => draft.setState(withValue(root, [...steps, key], value), true);
  const press = async (key: string, value: unknown) => {
    if (isTree(value)) return open('draftRepair', { draft, steps: [...steps, key], damage });
    const changed = await askFor(key, value);
    if (changed !== undefined) put(key, changed);
  };
  const add = async () => {
    const added = await askForNew();
    if (added) put(Array.isArray(node) ? String(node.length) : added.name, added.value);
  };
  const save = () => close(steps.length ? undefined : JSON.stringify(root));
  return (
    <PageFrame
      wide
      data-testid="draft-repair-page"
      title={byKey('unfinished_document')}
      subtitle={steps.map((step) => messageText(step)).join('.')}
      actions={
        <>
          <IconButton color="inherit" aria-label={byKey('save')} onClick={save}>
            <SaveIcon />
          </IconButton>
          <IconButton color="inherit" aria-label={byKey('new_item')} onClick={add}>
            <AddIcon />
          </IconButton>
          <IconButton color="inherit" aria-label={byKey('error')} onClick={() => showError(damage)}>
            <WarningIcon color="error" />
          </IconButton>
        </>
      }
    >
      {Object.entries(node).map(([key, value]) => {
        const name = messageText(key);
        return (
          <SettingsNavigationButton
            key={key}
            title={name}
            note={name === key ? undefined : key}
            value={isTree(value) ? undefined : String(value ?? ' - ')}
            onClick={() => press(key, value)}
          />
        );
      })}
    </PageFrame>
  );
}

/** A number stays a number, and true or false one of the two. */
async function askFor(key: string, value: unknown): Promise<string | number | boolean | undefined> {
  const title = byKey('editing_x', key);
  if (typeof value === 'boolean') return showOptionPicker(title, [true, false], String, { chosen: value });
  const text = await showManualInputDialog(title, { baseValue: String(value ?? '') });
  return typeof value === 'number' ? numberIn(text) : text;
}

async function askForNew(): Promise<{ name: string; value: string | number } | undefined> {
  const types = ['EntryDataType.string', 'EntryDataType.number'] as const;
  const type = await showOptionPicker(byKey('choose_data_type'), types, (type) => byKey(type));
  const name = type && (await showManualInputDialog(byKey('new_item'), { lines: 1 }));
  const text = name === undefined ? undefined : await showManualInputDialog(byKey('new_item_value'));
  const value = type === 'EntryDataType.number' ? await numberIn(text) : text;
  return name === undefined || value === undefined ? undefined : { name, value };
}

async function numberIn(text: string | undefined): Promise<number | undefined> {
  if (text === undefined) return;
  const value = Number(text.trim() || Number.NaN);
  if (Number.isFinite(value)) return value;
  await showError(byKey('invalid_number'));
}
