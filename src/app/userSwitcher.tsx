/*
 * Offers the accounts as which the user can go on, and carries out the one they pick. The ways
 * come from the acting module in a fixed order: back, the alternative user, then the targets. Each
 * brings its own `run`, so the sheet needn't know how a switch is made. Going back and going to a
 * target pass through the question about bills under way, while the alternative user is reached
 * without it.
 */
import PersonIcon from '@mui/icons-material/PersonOutlined';
import SwitchAccountIcon from '@mui/icons-material/SwitchAccountOutlined';
import UndoIcon from '@mui/icons-material/Undo';
import type { ReactNode } from 'react';
import { useRuns } from '../offline/runs.ts';
import { reportError } from '../reports/reports.ts';
import {
  accountingStack,
  accountingTargets,
  hasWayToAlternativeUser,
  returnFromAccountingUser,
  returnLabel,
  switchToAccountingUser,
  switchToAlternativeUser,
} from '../session/acting/acting.ts';
import { companyName, firstAndLastName } from '../session/user.ts';
import { byKey } from '../text/texts.ts';
import { confirm } from '../ui/dialogs/messages.tsx';
import { OptionRow } from '../ui/dialogs/optionPicker.tsx';
import { showDraggableSheet } from '../ui/dialogs/sheets.tsx';
import { HeaderText } from '../ui/rows/textBlocks.tsx';

interface Way {
  title: string;
  subtitle?: string;
  icon: ReactNode;
  run: () => Promise<unknown>;
}

/** Lets the user go on as somebody else. With just one other account there is nothing to choose. */
export async function openUserSwitcher() {
  const targets = accountingTargets();
  const stack = accountingStack();
  const hasOtherAccount = hasWayToAlternativeUser();
  if (!targets.length && !stack.length && hasOtherAccount) return switchToAlternativeUser();

  // The last entry of the stack is the one that going back is about. On an empty stack `back` is
  // still built, but left out of `ways`.
  const previous = returnLabel(stack.at(-1)?.userInfo);
  const back = { title: byKey(previous ? 'return_to_user' : 'return_to_original_user'), subtitle: previous, icon: <UndoIcon /> };
  const otherAccount = { title: byKey('switch_to_alternative_user'), icon: <SwitchAccountIcon /> };
  const ways: Way[] = [
    ...(stack.length ? [{ ...back, run: () => changeCompany(returnFromAccountingUser) }] : []),
    ...(hasOtherAccount ? [{ ...otherAccount, run: switchToAlternativeUser }] : []),
    ...targets.map((target) => ({
      ...namesOf(target),
      icon: <PersonIcon />,
      run: () => changeCompany(() => switchToAccountingUser(target.id)),
    })),
  ];
  const picked = await showDraggableSheet<Way>((close) => (
    <>
      <HeaderText text={byKey('switch_user')} />
      {ways.map((way, index) => (
        <OptionRow key={index} {...way} onPick={() => close(way)} />
      ))}
      {!ways.length && <p>{byKey('no_switch_targets')}</p>}
    </>
  ));
  await picked?.run().catch(reportError);
}

/** Bills that are being sent would wait on this device until their user comes back. */
async function changeCompany(goOn: () => Promise<unknown>) {
  // The question is put only while `documents` is set. Closing it without an answer counts as a
  // no, and the user stays who they are.
  const question = [byKey('fiscalization_already_running_please_wait'), byKey('change_account_anyway')].join('\n\n');
  if (!useRuns.getState().documents || (await confirm(question))) await goOn();
}

function namesOf(target: ReturnType<typeof accountingTargets>[number]) {
  // A user name " demo " with the name "Demo User" and no company gives the title "demo" and the
  // subtitle "Demo User". If both names are "Demo User", there is no subtitle.
  const [userName, name] = [target.userName?.trim(), firstAndLastName(target)];
  const title = userName || name || byKey('switch_user');
  return { title, subtitle: companyName(target) || (name === userName ? undefined : name) };
}
