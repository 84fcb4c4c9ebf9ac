import { type PayMethod, payMethods } from '../../../customers/methods.ts';
import { unnoticed } from '../../../server/handled.ts';
import { shortPatience } from '../../../server/silence.ts';
import type { DocumentType } from '../../../session/user.ts';
import { isSameText, truthy } from '../../../text/strings.ts';
import type { Draft } from '../../drafts/draft.ts';
import { functionalityGroup } from '../../functionalities.ts';

export const payMethodPatch = ({ acPayMethod, acName, acFiscalGroup, acPaymentType }: Partial<PayMethod>): Partial<Draft> => ({
  acPayMethod: acPayMethod ?? undefined,
  acPayMethodName: acName ?? undefined,
  acPayMethodFiscalGroup: acFiscalGroup ?? undefined,
  acPayMethodPaymentType: acPaymentType ?? undefined,
});

/** What a draft knows of its way to pay. */
export const payMethodOf = ({ acPayMethod, acPayMethodName, acPayMethodFiscalGroup, acPayMethodPaymentType }: Draft): Partial<Draft> => ({
  acPayMethod,
  acPayMethodName,
  acPayMethodFiscalGroup,
  acPayMethodPaymentType,
});

/** The ways to pay among which the user of a document chooses. The tax office wants to know that of a bill. */
export const offeredPayMethods = async (type: DocumentType): Promise<PayMethod[]> => (await payMethods(type)).filter(isOfferedFor(type));

const isOfferedFor =
  ({ mustFiscalize }: DocumentType) =>
  ({ acFiscalGroup }: PayMethod) =>
    !mustFiscalize || truthy(acFiscalGroup);

/** Whatever changes or takes back another document is paid as that was. */
const isPaidAsBefore = ({ negateValues, updateExisting }: Draft) => !!negateValues || !!updateExisting;

/** What is made of other documents is paid as its type says, where that has one way for all. An order that changes another one keeps that one's way. */
export const isPaidByType = (draft: Draft, type: DocumentType) =>
  truthy(type.defaultPaymentMethod) &&
  !!draft.sources &&
  !(draft.isSecond && functionalityGroup(type) === 'Order') &&
  !isPaidAsBefore(draft);

/** Whether a document hasn't got the way to pay yet that its type has for all. */
export const lacksPresetPayMethod = (draft: Draft, { defaultPaymentMethod }: DocumentType) =>
  truthy(defaultPaymentMethod) && !truthy(draft.acPayMethod) && !isPaidAsBefore(draft);

/**
 * The way to pay that a document gets without a choice: that of its type, if it has none yet, or one that bills can't have, as a copy of an order may.
 * Where the type has none for all, such a one is taken off, and the user chooses another. Nothing when the document stays as it is.
 */
export async function presetPayMethod(draft: Draft, type: DocumentType): Promise<Partial<Draft> | undefined> {
  const { acPayMethod, acPayMethodFiscalGroup } = draft;
  const isDoubtful = truthy(acPayMethod) && !!type.mustFiscalize && !truthy(acPayMethodFiscalGroup) && !isPaidAsBefore(draft);
  if (!isDoubtful && !lacksPresetPayMethod(draft, type)) return;
  // The session remembers them for when there is no connection.
  const methods = await payMethods(type, { ...unnoticed, patience: shortPatience, fromMemory: true, forSession: true });
  const offered = methods.filter(isOfferedFor(type));
  // What the company has set for its type counts, also where users couldn't choose it.
  const preset = methods.find((method) => truthy(method.acPayMethod) && isSameText(method.acPayMethod, type.defaultPaymentMethod));
  const method = offered.find((method) => isDoubtful && isSameText(method.acPayMethod, acPayMethod)) ?? preset;
  if (method) return payMethodPatch(method);
  return isDoubtful && type.showPaymentMethod && offered.length ? payMethodPatch({}) : undefined;
}
