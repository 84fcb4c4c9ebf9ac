import { sentChange } from '../../offline/lostAnswers/arrivedDocuments.ts';
import { namesBefore } from '../../offline/lostAnswers/earlierTries.ts';
import { type Settled, settleTry } from '../../offline/lostAnswers/settleTry.ts';
import type { CreateGenericDocumentFromAnotherDtoInput as Input } from '../../server/types.generated.ts';
import type { DocumentType } from '../../session/user.ts';
import { readDateTime } from '../../text/dates.ts';
import { formatNumberAs } from '../../text/format.ts';
import { groupBy } from '../../text/records/groupBy.ts';
import { roundToSensible, sum } from '../../text/round.ts';
import { concat, isAlike } from '../../text/strings.ts';
import { byKey, type TextKey } from '../../text/texts.ts';
import { entryFields } from '../arbitraryFields/entryValues.ts';
import type { Draft } from '../drafts/draft.ts';
import { articleCode } from '../drafts/draftLine.ts';
import type { Concluded } from './concludeDocument.ts';
import type { ConcludedKind } from './concludedKinds.ts';
import { documentFromAnotherInput } from './documentInputs.ts';

/** The draft as it is by now, put into words as in its first try. */
export const inputAsIn = ({ printTime, zKI }: Input, draft: Draft, { type, pair }: Pick<Concluded, 'type' | 'pair'>): Input =>
  documentFromAnotherInput(draft, { type, pair, printTime: printTime ? readDateTime(printTime) : new Date(), protectiveCode: zKI ?? '' });

/** What came of a draft whose saving got no answer. Nothing when nobody can say yet, and the user knows why. */
export async function settleDraft({ now, type, pair, place }: Pick<Concluded, 'now' | 'type' | 'pair' | 'place'>, { sent }: ConcludedKind) {
  const draft = now();
  const { triedAt, takenFor, thereBefore: before } = draft;
  if (!triedAt && !takenFor) return {} satisfies Settled;
  const input = draft.triedSubmittingGeneric ?? inputAsIn({ documentType: type.id, printTime: triedAt }, draft, { type, pair });
  const tried = { id: place.key, sent: { docType: type.type ?? '', input }, triedAt, before };
  if (!draft.updateExisting) return settleTry(sent, tried);
  const earlier = await settleTry(sentChange, { ...tried, changed: draft.fromDocAcKey });
  // What the user has changed since goes out under the same key.
  return earlier?.name && changedSinceTry(input, draft, { type, pair }).length ? ({} satisfies Settled) : earlier;
}

/** Which documents there are before one is sent. Fails when the server can't be reached: then nothing may be sent. */
export const readThereBefore = ({ now, type, pair }: Concluded, { sent }: ConcludedKind): Promise<readonly string[] | undefined> =>
  namesBefore(sent, { docType: type.type ?? '', input: inputAsIn({ documentType: type.id }, now(), { type, pair }) });

/** Under which name the user knows each value of a document that was sent. The others don't count: they follow from something else. */
const headerNames = {
  note: 'note',
  pantheonAcDelivery: 'delivery',
  pantheonAcPayMethod: 'pay_method',
  contact: 'contact',
  contactEmail: 'contactEmail',
  deliveryDeadlineDays: 'days_for_delivery',
  pantheonAcWarehouse: 'warehouse',
  pantheonReceivingAcWarehouse: 'receiving_warehouse',
  documentDate: 'date',
  adDate: 'adDatePantheon',
  adDateDue: 'due_date',
  originalDocumentNumber: 'document_header',
  originalDocumentDate: 'document_header',
  originalDocument2Number: 'document_header',
  originalDocument2Date: 'document_header',
  additionalFields: 'document_header',
  additionalEntryFields: undefined,
  items: undefined,
  pantheonReceiverAcSubject: undefined,
  pantheonPayerAcSubject: undefined,
  originPantheonAcKey: undefined,
  originPantheonAcKeyList: undefined,
  updateExisting: undefined,
  documentType: undefined,
  documentPair: undefined,
  printTime: undefined,
  signature: undefined,
  zKI: undefined,
  uID: undefined,
  fiscalInternalNumber: undefined,
  fiscalYear: undefined,
  fiscalSequenceNumber: undefined,
  fiscalBaseAmount: undefined,
  fiscalTotal: undefined,
  paymentProviderResponse: undefined,
  originApplicationUserId: undefined,
  originCompanySettingsId: undefined,
  eInvoiceContractVersion: undefined,
  expectedEInvoiceRoute: undefined,
} satisfies Record<keyof Input, TextKey | undefined>;

export const isForAnotherCustomer = (sent: Input, now: Input) => !isAlike(sent.pantheonReceiverAcSubject, now.pantheonReceiverAcSubject);

/** What was changed since the document was sent, by the names that the user knows. A document that came of that try lacks it. */
export function changedSinceTry(sent: Input, draft: Draft, document: Pick<Concluded, 'type' | 'pair'>): string[] {
  const now = inputAsIn(sent, draft, document);
  const isChanged = (name: keyof Input) => JSON.stringify(sent[name] || null) !== JSON.stringify(now[name] || null);
  const inHeader = (Object.keys(headerNames) as (keyof typeof headerNames)[]).flatMap((name) => {
    const key = headerNames[name];
    return key && isChanged(name) ? byKey(key) : [];
  });
  return [...new Set([...inHeader, ...changedEntries(sent, now, document.type), ...changedLines(sent, now, draft)])];
}

/** The company's own fields, by their names. */
function changedEntries(sent: Input, now: Input, type: DocumentType): string[] {
  const [before, after] = [sent, now].map(({ additionalEntryFields }) => JSON.parse(additionalEntryFields || '{}')) as [Entries, Entries];
  return entryFields(type).flatMap(({ id, name }) => (isAlike(before[id], after[id]) ? [] : (name ?? byKey('document_header'))));
}

type Entries = Record<string, string | undefined>;

/** By article: how much more there is now, or that something else was agreed for it. */
function changedLines(sent: Input, now: Input, { items }: Draft): string[] {
  const [before, after] = [sent, now].map((input) => (input.items ?? []).flatMap((line) => line ?? [])) as [SentLine[], SentLine[]];
  const lines = [...after.map((line) => ({ line, sign: 1 })), ...before.map((line) => ({ line, sign: -1 }))];
  return [...groupBy(lines, ({ line }) => line.pantheonAcIdent?.trim() ?? '')].flatMap(([code, changes]) => {
    const more = roundToSensible(sum(changes.map(({ line, sign }) => sign * line.quantity)));
    const name = items.find((line) => articleCode(line) === code)?.article?.acName?.trim();
    const termsOf = (wanted: number) => new Set(changes.flatMap(({ line, sign }) => (sign === wanted ? terms(line) : [])));
    const isAgreedAnew = [...termsOf(1)].sort().join('\n') !== [...termsOf(-1)].sort().join('\n');
    if (more) return `${concat([name, code], ', ')}: ${more > 0 ? '+' : ''}${formatNumberAs(more, '0.###')}`;
    return isAgreedAnew ? (concat([name, code], ', ') ?? []) : [];
  });
}

type SentLine = NonNullable<NonNullable<Input['items']>[number]>;

const terms = ({ price, rebate1, rebate2, rebate3, note }: SentLine) => [price, rebate1, rebate2, rebate3, note?.trim() ?? ''].join(' ');
