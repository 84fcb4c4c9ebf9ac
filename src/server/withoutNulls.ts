/** The entries of a list that the server has answered: its contract allows nulls among them, and none in place of the list. */
export const withoutNulls = <Entry>(list: readonly (Entry | null)[] | null | undefined): Entry[] =>
  list?.filter((entry) => entry !== null) ?? [];
