import { createStore } from 'zustand/vanilla';
import { replaceText } from '../../storage/drafts/keyValues.ts';
import { localData } from '../../storage/localData.ts';
import { formatDateTime } from '../../text/format.ts';
import { readJson } from '../../text/json.ts';
import { isTree, type Tree } from '../../text/records/tree.ts';
import { byKey } from '../../text/texts.ts';
import { type Action, showActions } from '../../ui/actions.tsx';
import { showManualInputDialog } from '../../ui/dialogs/manualInput.tsx';
import { confirm, showToast } from '../../ui/dialogs/messages.tsx';
import { showOptionPicker } from '../../ui/dialogs/optionPicker.tsx';
import { open } from '../../ui/navigation.tsx';
import { ListItem } from '../../ui/rows/ListItem.tsx';
import { ListItemHeader } from '../../ui/rows/textBlocks.tsx';
import { readableKey } from '../readableKey.ts';
import { type ListedDraft, withCustomerNumbers } from './drafts.ts';

interface DamagedRowProps {
  place: ListedDraft;
  text: string;
  /** The reason why it can't be read. */
  damage: string;
  /** None for a draft that would be a loss. */
  onDelete?: () => Promise<void>;
}

/** A draft that can't be read. Somebody may be able to repair it. */
export function DamagedRow({ place, text, damage, onDelete }: DamagedRowProps) {
  const stored = readJson(text);
  const acKey = stored?.serverModelMimic?.singleTHeMove?.acKey;
  return (
    <ListItem
      data-testid={`draft-${place.key}`}
      errored
      onClick={() => offerRepair({ place, text, damage, onDelete })}
      onDelete={onDelete}
      name={byKey('x_with_date_y', place.key, ' - ')}
      header={
        <ListItemHeader
          text={acKey ? readableKey(String(acKey)) : place.key.slice(0, 8)}
          end={formatDateTime(stored?.dateTime) || byKey('unknown')}
        />
      }
      body={byKey('damaged_draft')}
      footer={damage}
    />
  );
}

async function offerRepair({ place, text, damage, onDelete }: DamagedRowProps) {
  const stored = readJson(text);
  const write = async (repaired: string | undefined) => {
    if (repaired === undefined || repaired === text) return;
    await replaceText(localData().db, { ...place, isDeletable: !!onDelete }, repaired);
  };
  const repairs: Action[] = [
    {
      id: 'delete',
      when: !!onDelete,
      run: async () => (await confirm(byKey('are_you_sure_you_want_to_delete_this_item'), { destructive: true })) && onDelete?.(),
    },
    {
      id: 'preview',
      run: async () =>
        write(
          await (isTree(stored)
            ? open('draftRepair', { draft: createStore<Tree>(() => stored), damage })
            : showManualInputDialog(byKey('unfinished_document'), { baseValue: text, bottomText: damage })),
        ),
    },
    {
      id: 'json_structure_fix',
      when: isTree(stored),
      run: async () => {
        const fixes = ['JsonStructureFix.SubjectAnField'] as const;
        const fix = await showOptionPicker(byKey('pick_option'), fixes, (fix) => byKey(fix));
        if (!fix) return;
        await write(JSON.stringify(withCustomerNumbers(stored)));
        showToast(byKey('json_structure_fix_applied'));
      },
    },
  ];
  await showActions(byKey('options'), repairs);
}
