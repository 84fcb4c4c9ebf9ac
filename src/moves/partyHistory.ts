import { type KeyRangeValues, keyRangeFilters, type Subject, subject, subjectText } from '../documents/lists/filters.ts';
import type { DocumentKind } from '../documents/lists/kind.ts';
import type { Party } from '../documents/lists/listing.ts';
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

const { rows, sortFields, card, sheet, lines, fetch } = moves;
const shown = { rows, sortFields, card, sheet, lines, fetch };

/** All goods moves of one type that a customer had from the company, or that a supplier sent it. They can only be looked at. */
export const partyMoves = ({
  docType,
  code,
}: Party): DocumentKind<Move, PartyFilters, THeMovePagedQueryVariables, THeMovePagedSortField> => ({
  ...shown,
  limits: () => ({ docTypes: [docType] }),
  filters: (list) => ({
    ...periodFilters({ ...list, settings: { ...list.settings, dateFilterType: null } }),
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
