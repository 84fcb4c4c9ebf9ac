import type { AddSubjectDtoInput } from '../../server/types.generated.ts';
import type { DocumentType, User } from '../../session/user.ts';

export interface NewCustomer {
  code: string;
  name: string;
  pin: string;
  /** One of the kinds that the document type allows. */
  skis: string;
  wayOfSale: string;
}

export const emptyCustomer = (type: DocumentType | undefined): NewCustomer => ({
  code: '',
  name: '',
  pin: '',
  skis: '',
  wayOfSale: type?.defaultCustomerType?.trim() || 'Z',
});

export function newCustomerInput(
  { code, name, pin, skis, wayOfSale }: NewCustomer,
  type: DocumentType | undefined,
  user: User | undefined,
): AddSubjectDtoInput {
  const isClerk = type?.onlyShowSubjectsWhereLoggedInUserIsReferent || type?.whenAddingSubjectSetAnClerkToCurrentUser;
  const clerk = isClerk ? user?.pantheonUser?.pantheonAnUserId : undefined;
  const payMethod = type?.defaultSubjectPaymentMethodOnAdd?.trim();
  return {
    acSubject: code.trim(),
    acName2: name.trim(),
    acPin: pin.trim(),
    acBuyer: 'T',
    acSupplier: 'F',
    ...(clerk != null && { anClerk: clerk }),
    acSkis: skis,
    ...(type && { docId: type.id }),
    acWayOfSale: wayOfSale,
    ...(payMethod && { acPayMethod: payMethod }),
  };
}
