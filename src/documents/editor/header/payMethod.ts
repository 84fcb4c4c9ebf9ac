import { type PayMethod, payMethods } from '../../../customers/methods.ts';
import { type QueryOptions, unnoticed } from '../../../server/handled.ts';
import { shortPatience } from '../../../server/silence.ts';
import type { DocumentType } from '../../../session/user.ts';
import { isSameText, truthy } from '../../../text/strings.ts';
import type { Draft } from '../../drafts/draft.ts';

export const payMethodPatch = ({ acPayMethod, acName, acFiscalGroup, acPaymentType }: Partial<PayMethod>): Partial<Draft> => ({
  acPayMethod: acPayMethod ?? undefined,
  acPayMethodName: acName ?? undefined,
  acPayMethodFiscalGroup: acFiscalGroup ?? undefined,
  acPayMethodPaymentType: acPaymentType ?? undefined,
});

/** The ways in which a document of this type can be paid. The tax office wants to know that of a bill. */
export async function offeredPayMethods(type: DocumentType, options?: QueryOptions): Promise<PayMethod[]> {
  const methods = await payMethods(type, options);
  return type.mustFiscalize ? methods.filter(({ acFiscalGroup }) => truthy(acFiscalGroup)) : methods;
}

/**
 * The way to pay that a document gets without a choice: that of its type, if it has none yet, or one that bills can't have, as a copy of an order may.
 * Where the type has none for all, such a one is taken off, and the user chooses another. Nothing when the document stays as it is.
 */
export async function presetPayMethod(draft: Draft, type: DocumentType): Promise<Partial<Draft> | undefined> {
  const { acPayMethod, acPayMethodFiscalGroup, negateValues, updateExisting } = draft;
  const hasOne = truthy(acPayMethod);
  const isDoubtful = hasOne && !!type.mustFiscalize && !truthy(acPayMethodFiscalGroup);
  const isWanted = hasOne ? isDoubtful : truthy(type.defaultPaymentMethod);
  if (!isWanted || negateValues || updateExisting) return;
  // The session remembers them for when there is no connection.
  const offered = await offeredPayMethods(type, { ...unnoticed, patience: shortPatience, fromMemory: true, forSession: true });
  const withCode = (code: string | null | undefined) => offered.find((method) => truthy(code) && isSameText(method.acPayMethod, code));
  const method = withCode(acPayMethod) ?? withCode(type.defaultPaymentMethod);
  if (method) return payMethodPatch(method);
  return isDoubtful && type.showPaymentMethod && offered.length ? payMethodPatch({}) : undefined;
}
