/*
 * Describes how a list of orders can be narrowed and sorted: fixed limits from the document types,
 * filters that the user can change, and the texts of the sort fields. A filter's condition turns
 * its value into a part of the query variables, and its default is the value with which the list
 * starts. Defaults come from the settings, from the signed-in user, or from the customer for whom
 * the list was opened. The filters are built anew from a Listing, which their functions keep using
 * afterwards.
 */
import { codebookQuery } from '../codebooks/codebookQuery.ts';
import type { ErpUser } from '../customers/customer.ts';
import { THeSetSubjContactTPaUsersQuery } from '../customers/users.generated.ts';
import { modifierLabel, pickModifier } from '../documents/copying/modifierCharacters.ts';
import {
  type DeliveryValues,
  deliveryFilter,
  type KeyRangeValues,
  keyRangeFilters,
  pickDepartment,
  pickSubject,
  picksInto,
  pickWarehouse,
  type Subject,
  subject,
  subjectFilter,
} from '../documents/lists/filters.ts';
import { heeds, type Listing, setting } from '../documents/lists/listing.ts';
import { nameWithCode } from '../documents/lists/parts.ts';
import { type PeriodValues, periodFilters } from '../documents/lists/period.tsx';
import { toldByCaller } from '../server/handled.ts';
import { loadedHere } from '../server/loaded.ts';
import type { THeOrderPagedQueryVariables, THeOrderPagedSortField } from '../server/types.generated.ts';
import { withoutNulls } from '../server/withoutNulls.ts';
import type { DocumentType } from '../session/user.ts';
import { codesIn, concat } from '../text/strings.ts';
import { byKey, type TextKey } from '../text/texts.ts';
import { showOptionPicker } from '../ui/dialogs/optionPicker.tsx';
import type { Filter, Filters } from '../ui/lists/filters.ts';

type Variables = THeOrderPagedQueryVariables;
/**
 * The excluded member is the placeholder that generated types add for values a later server may
 * send. Without it, the record of sort fields below needs a text for exactly the known ones.
 */
type SortField = Exclude<THeOrderPagedSortField, '%future added value'>;
type Clerk = Pick<ErpUser, 'anUserId' | 'acUserId' | 'acName' | 'acSurname'>;

export interface OrderFilters extends PeriodValues, KeyRangeValues, DeliveryValues {
  /**
   * Undefined means that no goods were chosen, and the query is then not narrowed by them.
   */
  scannedModifierChar: string | undefined;
  acDept: Subject | undefined;
  anClerk: Clerk | undefined;
  acConsignee: Subject | undefined;
  acReceiver: Subject | undefined;
  acWarehouse: Subject | undefined;
  /** The signed-in user, by their number in the ERP. */
  showOnlyDocumentsWhereAnClerkIsCurrentUser: number | undefined;
  showOnlyDocumentsWhereAnNoteClerkIsCurrentUser: number | undefined;
  /**
   * There is no false here: a switched-off filter is undefined, and its condition makes false of
   * that for the query.
   */
  showAnClerkAndAnNoteClerkIsOROperation: true | undefined;
}

/**
 * Empty entries are dropped and codes trimmed: 'A,  , B ,' gives A and B. The order's card counts
 * the same codes to decide whether it shows a status.
 */
export const orderStatuses = ({ acStatusIn }: Pick<DocumentType, 'acStatusIn'>) => codesIn(acStatusIn);

/**
 * These variables come from the list itself and belong to no filter. A list can span several
 * types, all of which are asked for, while the deadline and the statuses follow its common
 * settings.
 */
export const orderLimits = ({ types, settings }: Listing): Partial<Variables> => ({
  docTypes: types.map(({ type }) => type),
  useDeliveryDeadline: settings.useDeadlineDateOnOverview,
  acStatusIn: orderStatuses(settings),
});

/** The type of the new document, where the user has to say which goods they mean. */
const modifierTypeOf = ({ to }: Listing) => (to?.showModifierCharacterPicker ? to : undefined);

/**
 * The filters for period and key range are spread first, so an entry below would replace one of
 * theirs that had the same name.
 */
export function orderFilters(list: Listing): Filters<OrderFilters, Variables> {
  const { settings, user } = list;
  const modifierType = modifierTypeOf(list);
  // Stays undefined if the setting is off or the user has no delivery method, and the filter then
  // starts empty. With the setting on, the user can change the method only if the list also offers
  // it as a mobile filter.
  const ownDelivery = settings.filterByAcDelivery ? user?.pantheonUser?.pantheonAcDelivery : undefined;
  return {
    ...periodFilters(list),
    ...keyRangeFilters(list),
    acDelivery: {
      ...deliveryFilter,
      label: byKey('delivery'),
      default: ownDelivery ? { acDelivery: ownDelivery } : undefined,
      locked: settings.filterByAcDelivery && !settings.showAcDeliveryMobileFilterOnDocumentList,
      condition: (method) => ({ acDelivery: method?.acDelivery }),
    },
    scannedModifierChar: {
      label: modifierType && (modifierType.modifierCharacterLabel?.trim() || byKey('modifier')),
      // Nothing chosen stays undefined, and no label is looked up for it.
      text: (character) => character && modifierLabel(character, user?.companySettings),
      choose: modifierType && picksInto('scannedModifierChar', () => pickModifier(modifierType)),
      condition: (scannedModifierChar) => ({ scannedModifierChar }),
    },
    acDept: {
      ...subjectFilter('acDept', byKey('department'), pickDepartment),
      condition: (department) => ({ acDept: department?.acSubject }),
    },
    anClerk: {
      label: byKey('clerk'),
      // People see the clerk's name and user code, whereas the query below is given the number.
      text: (clerk) => nameWithCode(clerkName(clerk), clerk?.acUserId),
      choose: picksInto('anClerk', () => pickClerk(settings)),
      condition: (clerk) => ({ anClerk: clerk?.anUserId }),
    },
    acConsignee: {
      ...subjectFilter('acConsignee', byKey('customer'), pickSubject(list, { role: 'consignee' }, byKey('pick_consignee'))),
      default: subject(list.consignee?.acSubject),
      // Only the code goes to the server. A list opened for customer K0012 thus starts with
      // acConsignee 'K0012', and one opened for nobody has no such limit.
      condition: (consignee) => ({ acConsignee: consignee?.acSubject }),
    },
    acReceiver: {
      ...subjectFilter('acReceiver', byKey('recipient'), pickSubject(list, { role: 'receiver' }, byKey('select_recipient'))),
      default: subject(list.receiver?.acSubject),
      condition: (receiver) => ({ acReceiver: receiver?.acSubject }),
    },
    acWarehouse: {
      ...subjectFilter('acWarehouse', byKey('warehouse'), pickWarehouse),
      default: subject(settings.filterOrdersByThisAcWarehouse),
      // The query calls this variable by the name of the setting, but it carries whatever
      // warehouse the user has chosen since.
      condition: (warehouse) => ({ filterOrdersByThisAcWarehouse: warehouse?.acSubject }),
    },
    showOnlyDocumentsWhereAnClerkIsCurrentUser: ownOrders(list, 'showOnlyDocumentsWhereAnClerkIsCurrentUser', (number) => ({
      showOnlyDocumentsWhereAnClerkIs: number,
    })),
    showOnlyDocumentsWhereAnNoteClerkIsCurrentUser: ownOrders(list, 'showOnlyDocumentsWhereAnNoteClerkIsCurrentUser', (number) => ({
      showOnlyDocumentsWhereAnNoteClerkIs: number,
    })),
    showAnClerkAndAnNoteClerkIsOROperation: {
      label: settings.showAnClerkAndAnNoteClerkIsOROperation ? byKey('showAnClerkAndAnNoteClerkIsOROperation') : undefined,
      default: setting(list, 'showAnClerkAndAnNoteClerkIsOROperation') || undefined,
      // Where the list ignores the setting, as a history may, the variable is left out altogether.
      // Otherwise it is sent as an explicit true or false.
      condition: (either) =>
        heeds(list, 'showAnClerkAndAnNoteClerkIsOROperation') ? { showAnClerkAndAnNoteClerkIsOROperation: !!either } : {},
    },
  };
}

type OwnOrders = 'showOnlyDocumentsWhereAnClerkIsCurrentUser' | 'showOnlyDocumentsWhereAnNoteClerkIsCurrentUser';

/** The user's own orders, with which the list begins where the document type wants it. They can look at the others too. */
function ownOrders(
  list: Listing,
  name: OwnOrders,
  condition: (clerk: number | undefined) => Partial<Variables>,
): Filter<number | undefined, OrderFilters, Variables> {
  // With the setting off or ignored, the filter has no label and adds nothing to the query.
  if (!setting(list, name)) return { condition: () => ({}) };
  const { pantheonAnUserId, pantheonAcUserId } = list.user?.pantheonUser ?? {};
  // A user without an ERP number gets 0 and not undefined: undefined would lift the limit and show
  // everybody's orders. For the same reason the text tests for null, since 0 is a filter that is
  // switched on.
  return { label: byKey(name), default: pantheonAnUserId ?? 0, text: (clerk) => (clerk == null ? '' : pantheonAcUserId), condition };
}

/**
 * Serves both as the text of the chosen clerk and as the title of each option in the picker.
 */
const clerkName = (clerk: Clerk | undefined) => concat([clerk?.acName, clerk?.acSurname]);

/**
 * Gives undefined if the codebook brought no answer, and otherwise what the picker returns, which
 * by its type may also be null.
 */
async function pickClerk(type: DocumentType): Promise<Clerk | null | undefined> {
  const answer = await loadedHere(() => codebookQuery(THeSetSubjContactTPaUsersQuery, {}, type, toldByCaller));
  if (!answer) return;
  // The functions below take each contact apart, which would fail on an empty entry.
  const clerks = withoutNulls(answer.tHeSetSubjContact);
  return showOptionPicker(byKey('select_contact'), clerks, clerkName, {
    mapToSubtitle: ({ acUserId }) => acUserId?.trim(),
    showClearButton: true,
  });
}

/**
 * The type demands an entry for each known sort field, so a field that is added to the generated
 * types does not compile until it has a text here.
 */
export const orderSortFields: Record<SortField, TextKey> = {
  AC_KEY: 'THeOrderPagedSortField.acKey',
  AC_NOTE: 'THeOrderPagedSortField.acNote',
  AD_DATE: 'THeOrderPagedSortField.adDate',
  AC_DOC_TYPE: 'THeOrderPagedSortField.acDocType',
  AC_DOC1: 'THeOrderPagedSortField.acDoc1',
  AC_DOC2: 'THeOrderPagedSortField.acDoc2',
  AC_CONSIGNEE: 'THeOrderPagedSortField.acConsignee',
  AC_STATUS: 'THeOrderPagedSortField.acStatus',
  AC_DELIVERY: 'THeOrderPagedSortField.acDelivery',
  AD_DATE_VALID: 'THeOrderPagedSortField.adDateValid',
  AD_DELIVERY_DEADLINE: 'THeOrderPagedSortField.adDeliveryDeadline',
  AN_CLERK: 'THeOrderPagedSortField.anClerk',
  AC_DEPT: 'THeOrderPagedSortField.acDept',
  AD_DATE_DOC1: 'THeOrderPagedSortField.adDateDoc1',
  AD_DATE_DOC2: 'THeOrderPagedSortField.adDateDoc2',
  AC_CONTACT_PRSN: 'THeOrderPagedSortField.acContactPrsn',
  AC_CONTACT_PRSN3: 'THeOrderPagedSortField.acContactPrsn3',
  AN_DELIVERY_DAYS: 'THeOrderPagedSortField.anDeliveryDays',
};
