import { type KeyRangeValues, keyRangeFilters, type Subject, subject, subjectText } from '../documents/lists/filters.ts';
import type { DocumentKind } from '../documents/lists/kind.ts';
import { type Listing, type Party, typeOf } from '../documents/lists/listing.ts';
import { openSignedPdf } from '../documents/lists/papers.ts';
import { type PeriodValues, periodFilters } from '../documents/lists/period.tsx';
import type { THeMovePagedQueryVariables, THeMovePagedSortField } from '../server/types.generated.ts';
import { isOutbound } from '../session/user.ts';
import { byKey } from '../text/texts.ts';
import type { Move } from './moveCard.ts';
import { moves } from './moves.ts';

interface PartyFilters extends PeriodValues, KeyRangeValues {
  party: Subject | undefined;
}

const { rows, sortFields, fetch } = moves;

/** The history is opened from a document of another type, which says nothing of these. */
const byOwnType =
  <Shown>(show: (move: Move, list: Listing) => Shown) =>
  (move: Move, list: Listing) => {
    const settings = typeOf(move, list);
    return show(move, { ...list, types: [settings], settings });
  };

/** All goods moves of one type that a customer had from the company, or that a supplier sent it. They can only be looked at. */
export const partyMoves = ({
  docType,
  code,
}: Party): DocumentKind<Move, PartyFilters, THeMovePagedQueryVariables, THeMovePagedSortField> => ({
  rows,
  sortFields,
  fetch,
  card: byOwnType(moves.card),
  sheet: byOwnType(moves.sheet),
  lines: byOwnType(moves.lines),
  limits: () => ({ docTypes: [docType] }),
  filters: (list) => ({
    ...periodFilters(list),
    ...keyRangeFilters(list),
    party: {
      label: byKey(isOutbound(list.settings) ? 'customer' : 'issuer'),
      default: subject(code),
      locked: true,
      text: subjectText,
      condition: () => (isOutbound(list.settings) ? { acReceiver: code } : { acIssuer: code }),
    },
  }),
  order: () => ({ field: 'AD_DATE', descending: true }),
  actions: (move) => [openSignedPdf(move)],
});
