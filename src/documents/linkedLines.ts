import { withoutNulls } from '../server/withoutNulls.ts';

type Links<Line> = readonly ({ aNavigation: Line | null } | null)[] | null;

export interface Linked<Line> {
  tHeLinkMoveItemMoveItemAs: Links<Line>;
  tHeLinkMoveItemMoveItemANavigations: Links<Line>;
}

/** The lines of other goods moves that a line was made of, and those that were made of it: only their time tells which is which. */
export const linkedLines = <Line>({ tHeLinkMoveItemMoveItemAs: some, tHeLinkMoveItemMoveItemANavigations: others }: Linked<Line>): Line[] =>
  withoutNulls([...(some ?? []), ...(others ?? [])]).flatMap(({ aNavigation }) => aNavigation ?? []);
