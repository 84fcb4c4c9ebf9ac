import type { DocumentType, DocumentTypePair } from '../session/user.ts';
import { byKey } from '../text/texts.ts';
import { showActions } from '../ui/actions.tsx';
import { open } from '../ui/navigation.tsx';

/** The page's name, in all menus too. */
export const incomeTitle = ({ functionality }: Pick<DocumentType, 'functionality'>) =>
  functionality === 'QOJ_INVOICE' ? 'cashiers_conclusion' : 'recapitulation';

/** Shows the money that came in with documents of this type. A port's clerk has a cash register, and concludes it at the end of the day. */
export async function openIncome({ type, pair }: { type: DocumentType; pair?: DocumentTypePair }) {
  if (type.functionality !== 'QOJ_INVOICE') return open('recapitulation', { type, pair });
  await showActions(byKey('choose'), [
    { id: 'not_concluded', run: () => open('openDay', { type }) },
    { id: 'concluded', run: () => open('concludedDays', { type }) },
  ]);
}
