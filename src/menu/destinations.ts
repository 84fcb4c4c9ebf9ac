import { showNotAvailable } from '../app/notAvailable.ts';
import { activeSettings } from '../documents/documentTypes.ts';
import { startDocument } from '../documents/editor/newDocument.ts';
import { functionalityName, type ListPage, listPage } from '../documents/functionalities.ts';
import { showDrafts } from '../documents/lists/showDrafts.ts';
import { failureText } from '../server/failure.ts';
import type { DocumentType, DocumentTypeLink, DocumentTypePair } from '../session/user.ts';
import { byKey } from '../text/texts.ts';
import { showError } from '../ui/dialogs/messages.tsx';
import { recount } from './counts.ts';
import type { Feature } from './kinds.ts';

interface Listed {
  types: DocumentType[];
  /** All documents, not only those that are still to be worked on. */
  isHistory?: boolean;
  /** The user chooses documents there to make one of this type, by the pair or the link. */
  to?: DocumentType;
  pair?: DocumentTypePair;
  link?: DocumentTypeLink;
}

/** Where the menu leads, and what each place is opened with. */
interface Places extends Record<ListPage, Listed> {
  newDocument: { type: DocumentType; from?: DocumentType };
  drafts: { type: DocumentType; using?: DocumentTypePair['functionality'] };
  warehouse: { type: DocumentType };
  customers: { type: DocumentType; canAdd: boolean };
  deviceHistory: { type: DocumentType };
  dailyIncome: { type: DocumentType; pair?: DocumentTypePair };
  analysis: { isStandalone: boolean };
}

type Place = keyof Places;

/** Without a page, it is a list of documents that are never listed. */
export type Destination = { [Page in Place]: { page: Page; input: Places[Page] } }[Place] | { page: undefined; input: Listed };

/** How to open what exists. Whoever builds another of these places adds it here. */
const openers: { [Page in Place]?: (input: Places[Page]) => Promise<unknown> } = {
  newDocument: ({ type }) => startDocument({ type }),
  drafts: ({ type, using }) => showDrafts(type, using),
};

export async function goTo({ page, input }: Destination) {
  try {
    if (!page) {
      const { functionality } = activeSettings(input.types);
      return await showError(byKey('unknown_functionality_try_upgrading_the_application', functionalityName(functionality)));
    }
    const open = openers[page] as ((input: Destination['input']) => Promise<unknown>) | undefined;
    await (open ? open(input) : showNotAvailable());
    void recount();
  } catch (error) {
    await showError(failureText(error));
  }
}

export const toList = (input: Listed): Destination => ({ page: listPage(activeSettings(input.types).functionality), input });

/** Only a list holds documents of several types. */
export function toFeature(feature: Feature, types: DocumentType[], { pair, link }: Pick<Listed, 'pair' | 'link'> = {}): Destination {
  const type = activeSettings(types);
  switch (feature) {
    case 'Warehouse':
      return { page: 'warehouse', input: { type } };
    case 'List':
      return toList({ types, pair, link, isHistory: true });
    case 'UnfinishedDocuments':
      return { page: 'drafts', input: { type, using: (pair ?? link)?.functionality } };
    case 'Subjects':
      return { page: 'customers', input: { type, canAdd: type.adminShowSubjectAdd } };
    case 'BaseWorkOrderDeviceHistory':
      return { page: 'deviceHistory', input: { type } };
    case 'DailyIncome':
      return { page: 'dailyIncome', input: { type, pair } };
  }
}
