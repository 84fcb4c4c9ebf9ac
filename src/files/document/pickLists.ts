import { useAnswer } from '../../server/useAnswer.ts';
import { GetMobilePickersValuesQuery } from '../metadata.generated.ts';

/** The lists from which the app can pick: people, and their groups. */
const lists = ['ltUser', 'ltUserGroupName'];

export const isPickList = (setter: string) => lists.includes(setter);

/** The lists that fields are picked from, and their entries. A field's value is the key of an entry: two people may have one name. */
export function usePickLists() {
  const { data, refetch, isPending } = useAnswer(GetMobilePickersValuesQuery, { pickers: lists });
  const entriesOf = (answer: typeof data, setter: string | null | undefined) =>
    answer?.pickersData?.find((list) => list?.key === setter)?.value;
  return { data, refetch, isPending, entriesOf };
}
