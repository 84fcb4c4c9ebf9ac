import { sendWaiting } from '../../offline/queue.ts';
import { useRuns } from '../../offline/runs.ts';
import { reportError } from '../../reports/reports.ts';
import { useAnswers } from '../../server/answers.ts';
import { isTester } from '../../session/acting/acting.ts';
import { restoreFromBin } from '../../storage/drafts/keyValues.ts';
import { localData } from '../../storage/localData.ts';
import { runSql } from '../../storage/sqlConsole.ts';
import { byKey } from '../../text/texts.ts';
import { type Action, showActions } from '../../ui/actions.tsx';
import { confirm, showInfo } from '../../ui/dialogs/messages.tsx';
import { open } from '../../ui/navigation.tsx';
import { type DraftList, discardDrafts, irreplaceable } from './drafts.ts';

/** The actions for all drafts of a type at once. */
export async function showDraftActions({ type, context }: DraftList, inBin: boolean) {
  const { db } = localData();
  const drafts = { context, userDocId: type.id, inBin };
  const actions: Action[] = [
    {
      id: 'delete_all',
      run: async () => {
        const question = byKey(inBin ? 'confirm_delete_all_deleted_unfinished' : 'confirm_delete_all_unfinished');
        if (await confirm(question, { destructive: true })) await discardDrafts(drafts);
      },
    },
    { id: 'fiscalize_concluded', when: !!type.mustFiscalize, run: sendFinished },
    { id: 'restoreAll', when: inBin, run: () => restoreFromBin(db, drafts) },
    { id: 'sqlite_command', run: () => open('multilineTextEntry', { onPlay: runOnDrafts }) },
  ];
  await showActions(byKey('options'), actions, { mapToKey: ({ id }) => id });
}

/** Rows are read again when their time of change is new. A repair by hand may not have set it: the old text would be opened, and kept. */
async function runOnDrafts(statement: string) {
  const answer = await runSql(statement, { kept: irreplaceable, onlyReads: !isTester() });
  await useAnswers.getState().client.invalidateQueries({ queryKey: ['draft'] });
  return answer;
}

function sendFinished() {
  if (useRuns.getState().documents) return showInfo(byKey('fiscalization_already_running_please_wait'));
  sendWaiting().catch(reportError);
}
