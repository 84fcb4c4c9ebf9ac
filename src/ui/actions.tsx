import IconButton from '@mui/material/IconButton';
import type { ReactNode } from 'react';
import { dprint } from '../reports/log.ts';
import { byKey, type TextKey } from '../text/texts.ts';
import { type PickerLook, showOptionPicker } from './dialogs/optionPicker.tsx';

/** Something that the user can do: an entry of a menu, or a button in a page's bar. */
export interface Action<Result = unknown> {
  /** The key of its name too, unless it has a label. */
  id: TextKey;
  label?: string;
  subtitle?: string | null;
  icon?: ReactNode;
  /** Rights and settings decide: when this is false, the user isn't offered it. */
  when?: boolean;
  run: () => Result;
  'data-testid'?: string;
}

/** The text of an action, as the user reads it. */
export const actionName = ({ id, label }: Pick<Action, 'id' | 'label'>) => label ?? byKey(id);

/** The entries of a menu that this user sees. */
export const offered = <Entry extends { when?: boolean }>(entries: readonly Entry[]): Entry[] => entries.filter(({ when = true }) => when);

/** Lets the user choose one of several actions, and runs it. Answers what came of it; nothing when they closed the menu. */
export async function showActions<Result>(
  title: string,
  actions: readonly Action<Result>[],
  look?: PickerLook<Action<Result>>,
): Promise<Awaited<Result> | undefined> {
  const chosen = await showOptionPicker(title, offered(actions), actionName, {
    mapToSubtitle: ({ subtitle }) => subtitle,
    makeIcon: ({ icon }) => icon,
    mapToKey: (action) => action['data-testid'],
    ...look,
  });
  if (!chosen) return;
  dprint('Chosen:', chosen.id);
  return await chosen.run();
}

/** Actions as buttons in a page's bar. */
export const ActionButtons = ({ actions, tabIndex }: { actions: readonly Action[]; tabIndex?: number }) =>
  offered(actions).map((action, index) => (
    <IconButton
      key={index}
      color="inherit"
      tabIndex={tabIndex}
      aria-label={actionName(action)}
      title={actionName(action)}
      data-testid={action['data-testid']}
      onClick={() => action.run()}
    >
      {action.icon}
    </IconButton>
  ));
