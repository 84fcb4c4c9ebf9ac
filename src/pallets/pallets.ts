import type { Customer } from '../customers/customer.ts';
import type { Draft } from '../documents/drafts/draft.ts';
import { type DraftLine, isSameArticle, type Pallet, type PickedSerial } from '../documents/drafts/draftLine.ts';
import type { VaPalletsViewFragmentFragment } from '../server/types.generated.ts';
import type { DocumentType, User } from '../session/user.ts';
import { writeLocalDateTime } from '../text/dates.ts';
import { valueNamed } from '../text/records/valueNamed.ts';
import { palletCode } from './palletCode.ts';

type PalletSettings = Pick<
  DocumentType,
  'palletEntry' | 'subjectFieldForSSCCRequirementCheck' | 'subjectFieldValueForSSCCRequirementCheck'
>;

const plain = (value: unknown) => String(value).trim().toLowerCase();

/** Some customers want a logistic label on each pallet. A field of their record tells it, and the document type which one. */
export function needsSSCC(customer: object | undefined, type: PalletSettings): boolean {
  const { subjectFieldForSSCCRequirementCheck: field, subjectFieldValueForSSCCRequirementCheck: wanted } = type;
  if (!field || wanted === null) return false;
  return plain(valueNamed(customer ?? {}, field)) === plain(wanted);
}

/** The record that says whether pallets need a logistic label: the customer's own or, for a delivered order, that of its second partner. */
export const labelPartner = ({ customer, labelPartner: other }: Pick<Draft, 'customer' | 'labelPartner'>): object | undefined =>
  other && other.customer === (customer?.acSubject ?? '') ? other.record : customer;

/** Whether a document is filled pallet by pallet. One that takes another back is not: what comes back lies on none. */
export const usesPallets = (draft: Pick<Draft, 'customer' | 'labelPartner' | 'negateValues'>, type: PalletSettings): boolean =>
  !draft.negateValues && (!!type.palletEntry || needsSSCC(labelPartner(draft), type));

/** The code by which people name a pallet. */
export const palletName = ({ ssccCode, shortCode }: Pallet) => ssccCode ?? shortCode;

/** A pallet that is begun now; one that was in use before can be taken up again. */
export const withStartTime = (pallet: Omit<Pallet, 'createdAt'>, now: Date): Pallet => ({ ...pallet, createdAt: writeLocalDateTime(now) });

/** A new pallet of this user for this customer, with its logistic label if it has one. */
export const newPallet = (user: User | undefined, customer: Customer | undefined, ssccCode: string | undefined, now: Date): Pallet =>
  withStartTime(
    {
      shortCode: palletCode(user, now),
      ssccCode,
      userId: user?.pantheonUser?.pantheonAnUserId,
      acRegion: customer?.acPostNavigation?.acRegion ?? undefined,
      acSubject: customer?.acSubject ?? undefined,
    },
    now,
  );

/** A pallet that the server knows. */
export const knownPallet = ({ acCode, acSscc, anUserId, acReceiverRegion, acReceiver }: VaPalletsViewFragmentFragment, now: Date): Pallet =>
  withStartTime(
    {
      shortCode: acCode ?? '',
      ssccCode: acSscc ?? undefined,
      userId: anUserId,
      acRegion: acReceiverRegion ?? undefined,
      acSubject: acReceiver ?? undefined,
    },
    now,
  );

/** Whether something in this document lies already on a pallet with that code. */
export const isPalletUsed = ({ items }: Pick<Draft, 'items'>, shortCode: string) =>
  items.some(({ serials }) =>
    serials?.serials.some(({ relatedPallet }) => relatedPallet && plain(relatedPallet.shortCode) === plain(shortCode)),
  );

/** The pallet of this document that has this logistic label. */
export const palletWithLabel = ({ items }: Pick<Draft, 'items'>, sscc: string): Pallet | undefined =>
  items
    .flatMap(({ serials }) => serials?.serials.flatMap(({ relatedPallet }) => relatedPallet ?? []) ?? [])
    .find(({ ssccCode }) => ssccCode === sscc);

/** Whether the goods of a pallet stand in this document because its logistic label was scanned. */
export const isPalletCounted = ({ items }: Pick<Draft, 'items'>, sscc: string) =>
  items.some(({ entered }) => entered.scans?.some(({ scanContent }) => scanContent === sscc));

/** The lines with serial numbers that lie on no pallet. */
export const looseLines = ({ items }: Pick<Draft, 'items'>) => items.filter(({ serials }) => serials?.serials.some(isLoose));

const isLoose = ({ relatedPallet, quantity }: PickedSerial) => !relatedPallet && quantity > 0;

/** Puts on the draft's pallet all that lies on none yet; nothing when there is no such thing. */
export function withPackedSerials(draft: Draft): Draft | undefined {
  const { pallet, items } = draft;
  if (!looseLines(draft).length) return;
  const packed = (serial: PickedSerial) => (isLoose(serial) ? { ...serial, relatedPallet: pallet } : serial);
  const withPallet = (line: DraftLine): DraftLine =>
    line.serials ? { ...line, serials: { ...line.serials, serials: line.serials.serials.map(packed) } } : line;
  return { ...draft, items: items.map(withPallet) };
}

/** A corrected line, in which what replaces goods on a pallet lies there too, though another pallet may have been begun since. */
export function withSamePallets(line: DraftLine, before: DraftLine): DraftLine {
  const earlier = before.serials?.serials ?? [];
  if (!line.serials || !earlier.some(({ relatedPallet }) => relatedPallet)) return line;
  const { serials } = line.serials;
  const isSame = isSameArticle(line, before);
  const places = earlier.map(({ serialNumber, quantity, relatedPallet }) => {
    const kept = isSame ? serials.find((serial) => serial.serialNumber === serialNumber) : undefined;
    return { kept, relatedPallet, left: quantity - (kept?.quantity ?? 0) };
  });
  const placed = (serial: PickedSerial): PickedSerial => {
    const place = places.find(({ kept }) => kept === serial) ?? places.find(({ left }) => left > 0);
    if (serial.relatedPallet || !place) return serial;
    if (place.kept !== serial) place.left -= serial.quantity;
    return { ...serial, relatedPallet: place.relatedPallet };
  };
  return { ...line, serials: { ...line.serials, serials: serials.map(placed) } };
}
