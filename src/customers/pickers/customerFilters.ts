import type { THeSetSubjPagedQueryVariables } from '../../server/types.generated.ts';
import { type DocumentType, isOutbound, type User } from '../../session/user.ts';
import { byKey } from '../../text/texts.ts';
import type { Filters } from '../../ui/lists/filters.ts';

/** The customer's part on a document. The server offers those that the document type allows in it. */
type CustomerRole = 'receiver' | 'issuer' | 'prsn3' | 'consignee' | 'dept' | 'deptOut';

export interface CustomerPurpose {
  /** The type of the document that the customer is for. */
  type?: DocumentType;
  role?: CustomerRole;
  /** "ownPlaces": warehouses and others of the company's own. The server says which of them such documents can have in the role. */
  only?: 'suppliers' | 'departments' | 'ownPlaces';
  /** All customers and suppliers, and new ones can be added. */
  showSubjectAdd?: boolean;
  /** The code of the payer. */
  payer?: string;
}

/** The ERP's truth: "T" is yes, "F" is no, and without either it doesn't matter. */
type Tristate = string | undefined;

interface CustomerFilters {
  onlyCustomers: Tristate;
  onlySuppliers: Tristate;
  onlyWarehouses: Tristate;
  acDept: Tristate;
  acPayer: string | undefined;
  acFieldSa: string | undefined;
  subjectType: string | undefined;
  /** The ERP's number of the user whose customers they are. */
  showOnlyCustomerReferentAnClerk: number | undefined;
  showOnlyCustomerReferentAnClerks: number[] | undefined;
  roleInDocTypes: string[] | undefined;
}

type Variables = THeSetSubjPagedQueryVariables;

export const nextTristate = (value: Tristate): Tristate => (value == null ? 'T' : value === 'T' ? 'F' : undefined);

const tristateText = (value: Tristate) => (value === 'T' ? byKey('yes') : value === 'F' ? byKey('no') : ' - ');

/** The company's own warehouses and departments are nobody's customers. */
export const picksOwnPlace = ({ only }: CustomerPurpose) => only === 'departments' || only === 'ownPlaces';

/** Whether the user is shown only the customers of whom they are the clerk. */
export const seesOwnCustomers = (purpose: CustomerPurpose) =>
  !picksOwnPlace(purpose) && purpose.type?.onlyShowSubjectsWhereLoggedInUserIsReferent === true;

/** Whether somebody who sells to the company is wanted: goods come from them, or are ordered there. */
const isForSupplier = ({ type, only }: CustomerPurpose) =>
  only === 'suppliers' ||
  type?.functionality === 'WAREHOUSE_RECEIPT' ||
  (type?.functionality === 'ORDERS' && type.pantheonDirection === 'IN');

/** The customers that a document of this type can have, as far as the user may change that. `pickSubjectType` answers nothing without a choice. */
export function customerFilters(
  purpose: CustomerPurpose,
  user: User | undefined,
  pickSubjectType: () => Promise<string | undefined>,
): Filters<CustomerFilters, Variables> {
  const { type, role, only, payer, showSubjectAdd } = purpose;
  const isOwn = picksOwnPlace(purpose);
  const isLimited = type?.onlyShowSubjectsWhereLoggedInUserIsReferent || type?.filterReceiversByAcFieldSa;
  // Whoever may see only some of the customers doesn't find the others among the company's places.
  const fixed = isLimited ? only : undefined;
  const wantsWarehouses = !isOwn && type?.acType === 'E';
  const wantsSuppliers = !isOwn && isForSupplier(purpose);
  const ownNumber = user?.pantheonUser?.pantheonAnUserId;
  const onlyOwn = seesOwnCustomers(purpose);
  const hasTypes = !isOwn && type?.customerCodeFromAcSkis;
  const colleagues = user?.userArbitrarySettings?.flatMap((entry) => entry?.alsoIncludeThisPantheonUserOfflineCodebooks || []);

  const tristate = (name: 'onlyCustomers' | 'onlySuppliers' | 'onlyWarehouses', variable: keyof Variables, start: Tristate) => ({
    label: byKey(name),
    default: start,
    text: tristateText,
    choose: (values: CustomerFilters) => ({ [name]: nextTristate(values[name]) }),
    condition: (value: Tristate) => ({ [variable]: value }),
  });

  const customers = isOwn || wantsSuppliers || wantsWarehouses || showSubjectAdd ? undefined : 'T';
  return {
    onlyCustomers: tristate('onlyCustomers', 'acBuyer', only === 'departments' ? '' : customers),
    onlySuppliers: tristate(
      'onlySuppliers',
      'acSupplier',
      only === 'departments' ? '' : wantsSuppliers && !showSubjectAdd ? 'T' : undefined,
    ),
    onlyWarehouses: {
      ...tristate('onlyWarehouses', 'acWarehouse', wantsWarehouses || fixed === 'ownPlaces' ? 'T' : undefined),
      locked: fixed === 'ownPlaces',
    },
    acDept: {
      label: byKey('acDept'),
      default: only === 'departments' ? 'T' : undefined,
      locked: fixed === 'departments',
      text: (value) => byKey(value === 'T' ? 'yes' : 'no'),
      condition: (acDept) => ({ acDept }),
    },
    acPayer: { label: byKey('acPayer'), default: payer, condition: (acPayer) => ({ acPayer }) },
    acFieldSa: { default: isOwn ? undefined : (type?.filterReceiversByAcFieldSa ?? undefined), condition: (acFieldSa) => ({ acFieldSa }) },
    subjectType: {
      label: hasTypes ? byKey('subjectType') : undefined,
      default: hasTypes ? (type?.defaultCustomerTypeFilter ?? '') : undefined,
      text: (value) => value,
      choose: async () => {
        const picked = await pickSubjectType();
        return picked === undefined ? undefined : { subjectType: picked };
      },
      condition: (byAcSkis) => ({ byAcSkis }),
    },
    showOnlyCustomerReferentAnClerk: {
      label: byKey('showOnlyCustomerReferentAnClerk'),
      default: onlyOwn ? ownNumber : undefined,
      locked: onlyOwn,
      text: (value) => byKey(value == null ? 'no' : 'yes'),
      choose: ({ showOnlyCustomerReferentAnClerk: chosen }) => ({
        showOnlyCustomerReferentAnClerk: chosen == null ? ownNumber : undefined,
      }),
      condition: (anClerk) => ({ anClerk }),
    },
    showOnlyCustomerReferentAnClerks: { default: colleagues, condition: (anClerks) => ({ anClerks }) },
    roleInDocTypes: {
      default: role && [type?.type ?? ''],
      condition: (codes) => (role ? { [roleVariable(role, type)]: codes } : {}),
    },
  };
}

/** Goods that come in have their supplier where the others have the receiver. */
function roleVariable(role: CustomerRole, type: DocumentType | undefined): keyof Variables {
  const variables = {
    receiver: 'acReceiverInDocTypes',
    issuer: 'acIssuerInDocTypes',
    prsn3: 'acPrsn3InDocTypes',
    consignee: 'acConsigneeInDocTypes',
    dept: 'acDeptInDocTypes',
    deptOut: 'acDeptOutInDocTypes',
  } as const;
  if (isOutbound(type)) return variables[role];
  if (role === 'receiver') return variables.issuer;
  return role === 'issuer' ? variables.receiver : variables[role];
}

export function customerPickerTitle(purpose: CustomerPurpose): string {
  const { type, showSubjectAdd } = purpose;
  if (type?.acType === 'E') return byKey('picking_issue_warehouse');
  if (showSubjectAdd) return byKey('subjects');
  return byKey(isForSupplier(purpose) ? 'picking_a_supplier' : 'picking_a_recipient');
}
