import type { DocumentType, User } from '../../session/user.ts';
import { conditions, startValues } from '../../ui/lists/filters.ts';
import type { DocumentKind, ListedDocument } from './kind.ts';
import { type ListInput, type Listing, listing } from './listing.ts';

// For the tests of each kind of document.

const now = new Date(2026, 2, 5, 10);

/** A list of documents of one type with these settings. */
export const listOf = (settings: Partial<DocumentType>, input: Partial<ListInput> = {}, user: Partial<User> = {}): Listing =>
  listing({ types: [settings as DocumentType], ...input }, user as User, now);

/** The variables with which a list asks the server when it opens, without empty ones. */
export function startVariables<Row extends ListedDocument, Values extends object, Variables, Field extends string>(
  kind: Pick<DocumentKind<Row, Values, Variables, Field>, 'limits' | 'filters' | 'order'>,
  list: Listing,
  chosen: Partial<Values> = {},
) {
  const filters = kind.filters(list);
  const { field: sortField, descending: sortDescending } = kind.order(list);
  const variables = { ...kind.limits(list), ...conditions(filters, { ...startValues(filters), ...chosen }), sortField, sortDescending };
  return JSON.parse(JSON.stringify(variables)) as Variables;
}
