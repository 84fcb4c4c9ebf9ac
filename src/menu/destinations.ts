import { openCustomers } from '../customers/card/openCustomers.ts';
import { activeSettings } from '../documents/documentTypes.ts';
import { startDocument } from '../documents/editor/opening/newDocument.ts';
import type { ListInput } from '../documents/lists/listing.ts';
import { openList } from '../documents/lists/openList.ts';
import { showDrafts } from '../documents/unfinished/showDrafts.ts';
import { openIncome } from '../income/openIncome.ts';
import { tellFailure } from '../server/tellFailure.ts';
import type { DocumentType, DocumentTypePair } from '../session/user.ts';
import { openStock } from '../stock/openStock.ts';
import { open } from '../ui/navigation.tsx';
import { openDeviceHistory } from '../workorders/lists/deviceHistory.tsx';
import { recount } from './counts.ts';
import type { Feature } from './kinds.ts';

/** The places to which the menu leads, and what each is opened with. */
interface Places {
  newDocument: { type: DocumentType; from?: DocumentType };
  list: ListInput;
  drafts: { type: DocumentType; using?: DocumentTypePair['functionality'] };
  warehouse: { type: DocumentType };
  customers: { type: DocumentType; canAdd: boolean };
  deviceHistory: { type: DocumentType };
  dailyIncome: { type: DocumentType; pair?: DocumentTypePair };
  analysis: { isStandalone: boolean };
}

type Place = keyof Places;

export type Destination = { [Name in Place]: { page: Name; input: Places[Name] } }[Place];

/** How to open each. */
const openers: { [Name in Place]: (input: Places[Name]) => Promise<unknown> } = {
  newDocument: startDocument,
  list: openList,
  drafts: ({ type, using }) => showDrafts(type, using),
  warehouse: openStock,
  customers: openCustomers,
  dailyIncome: openIncome,
  deviceHistory: ({ type }) => openDeviceHistory([type]),
  analysis: (input) => open('analysis', input),
};

export async function goTo({ page, input }: Destination) {
  try {
    const opener = openers[page] as (input: Destination['input']) => Promise<unknown>;
    await opener(input);
    void recount();
  } catch (error) {
    await tellFailure(error);
  }
}

export const toList = (input: ListInput): Destination => ({ page: 'list', input });

/** The place to which a card's button leads. Only a list holds documents of several types. */
export function toFeature(feature: Feature, types: DocumentType[], { pair, link }: Pick<ListInput, 'pair' | 'link'> = {}): Destination {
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
