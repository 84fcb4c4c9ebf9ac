import { type Customer, isOneOff } from '../customers/customer.ts';
import { fiscalNumber, makeAcKey } from '../documents/documentKeys.ts';
import type { BerthDraft, BerthLine } from '../documents/drafts/berthDraft.ts';
import { clerkOf, ownFields, partyOf } from '../printing/papers/unsentMove.ts';
import { asAnswer } from '../server/imitation.ts';
import type { SubmittingQOJInvoiceItemInput, SubmittingQOJInvoiceViewModelInput, THeMovePDFQuery } from '../server/types.generated.ts';
import type { DocumentType, User } from '../session/user.ts';
import { groupBy } from '../text/records/groupBy.ts';
import { firstNonZero, roundToCents, sum } from '../text/round.ts';
import { truthy } from '../text/strings.ts';
import { berthAmounts, fixedFeeOf } from './berthAmounts.ts';

// A concluded berth invoice in two forms: one is sent to the server, the other is printed until the server has it.

/** The ERP's code for all customers whom it doesn't know by name. */
export const endCustomer = 'Krajnji kupac';

interface Issue {
  type: Pick<DocumentType, 'type' | 'acWorkPlace' | 'acFiscalDevice'>;
  number: number;
  printTime: Date;
}

/** The invoice as it is sent. The ERP gets each price as it was counted: its price list may change while the invoice waits. */
export function invoiceInput(draft: BerthDraft, { type, printTime }: Omit<Issue, 'number'>): SubmittingQOJInvoiceViewModelInput {
  const { customer } = draft;
  const time = printTime.toISOString();
  return {
    date: time,
    note: isOneOff(customer) ? writtenDown(customer) : draft.note,
    customer: { acSubject: (!isOneOff(customer) && customer?.acSubject) || endCustomer },
    moveItems: (draft.items ?? []).map(lineInput),
    documentType: type.type,
    berth: draft.berth,
    boatName: draft.vesselName,
    payMethod: draft.payMethod?.acPayMethod,
    department: draft.location?.acSubject,
    printTime: time,
    boatLength: draft.boatLength ?? 0,
    uID: draft.uid,
  };
}

/** The guest's name, address and tax number for the note: the ERP has no other place for them. */
const writtenDown = (customer: Customer | undefined) =>
  [customer?.acSubject, customer?.acAddress, customer?.acPin].filter(truthy).join('\n');

function lineInput({ service, entered }: BerthLine): SubmittingQOJInvoiceItemInput {
  const { quantity = 0, rebate1 = 0, rebate2 = 0, rebate3 = 0, boatLength = 0, numberOfDays = 0, acNote } = entered ?? {};
  return {
    quantity,
    anRebate: 0,
    rebate1,
    rebate2,
    rebate3,
    acIdent: service?.acIdent,
    acNote: acNote ?? '',
    anPrice: firstNonZero(entered?.anPrice, service?.anRtprice),
    boatLength,
    numberOfDays,
  };
}

/** The totals of the lines, as the bill has them. Excise is rounded once for all lines. */
export function invoiceTotals(lines: readonly BerthLine[]) {
  const amounts = lines.map((line) => berthAmounts(line).line);
  const value = sum(amounts.map(({ total, excise }) => total - excise));
  const excise = roundToCents(sum(lines.filter(hasExcise).map((line) => berthAmounts(line).line.excise)));
  return { base: sum(amounts.map(({ basePrice }) => basePrice)), value, forPay: value + excise };
}

/** An article without a word about its fee counts too. */
const hasExcise = ({ service }: BerthLine) =>
  !!service && (!!service.anExcise || !!service.anExciseP || !!fixedFeeOf(service) || service.anExcisePercent !== 0);

/** The invoice as the server would answer it for printing; the server doesn't have it yet. */
export function issuedInvoice(
  draft: BerthDraft,
  input: SubmittingQOJInvoiceViewModelInput,
  { type, number, printTime, user }: Issue & { user: Pick<User, 'pantheonUser'> },
): THeMovePDFQuery {
  const { customer, payMethod, items: lines = [] } = draft;
  const { value, forPay } = invoiceTotals(lines);
  const clerk = clerkOf(user);
  const guest = customer && guestOf(customer);
  return asAnswer<THeMovePDFQuery>({
    singleTHeMove: {
      acKey: makeAcKey(type, number, printTime),
      acDocType: type.type,
      adDate: input.date,
      adDateDue: undefined,
      adTimeIns: undefined,
      adDateTimePrint: printTime.toISOString(),
      acIssuer: undefined,
      acIssuerNavigation: undefined,
      acReceiver: input.customer?.acSubject,
      acReceiverNavigation: guest,
      acContactPrsn: undefined,
      acPrsn3: input.customer?.acSubject,
      acPrsn3Navigation: guest,
      acContactPrsn3: undefined,
      acNote: input.note,
      tHeMoveItem: lines.map(printedLine),
      acCurrency: 'EUR',
      anValue: value,
      anDiscount: 0,
      anVat: 0,
      anForPay: forPay,
      anNoteClerkNavigation: clerk,
      anClerkNavigation: clerk,
      acDeliveryNavigation: undefined,
      acPayMethod: payMethod?.acPayMethod,
      acPayMethodNavigation: {
        acName: payMethod?.acName,
        acFiscalGroup: payMethod?.acFiscalGroup,
        acPaymentType: payMethod?.acPaymentType,
      },
      acDoc1: input.boatName,
      adDateDoc1: undefined,
      acDoc2: input.berth,
      adDateDoc2: undefined,
      acDept: input.department,
      ...ownFields(),
    },
    singleVHeMoveFiscalisation: { acHrfiskalNumber: fiscalNumber(number, type), acJir: undefined, acZik: undefined },
    vOpMoveBank: undefined,
    signedDocument: undefined,
    tHeMoveItemExciseOuts: exciseEntries(lines),
  });
}

/** Guests from abroad may have an address without a post code, and it stands on the bill too. */
function guestOf(customer: Customer) {
  const { acPostNavigation: place, ...guest } = partyOf(customer);
  return { ...guest, acPostNavigation: place ?? { acPost: undefined, acName: undefined } };
}

function printedLine({ service, entered }: BerthLine) {
  const { rebate, unit, line } = berthAmounts({ service, entered });
  const quantity = entered?.quantity ?? 0;
  const anVat = service?.anVAT ?? 0;
  return {
    acIdent: service?.acIdent,
    acName: service?.acName,
    acUm: undefined,
    acNote: entered?.acNote,
    anQty: quantity,
    anPrice: unit.basePrice,
    anRtprice: service?.anRtprice ?? 0,
    anRebate: rebate,
    anVat,
    acVatcode: undefined,
    acVatcodeNavigation: { acVatcode: undefined, anVat, acName: undefined, acStatementNavigation: undefined },
    anPvvat: unit.vat * quantity,
    anPvocvat: unit.vat * quantity,
    anPvforPay: line.total,
    anPvexcise: line.excise,
    acIdentNavigation: {
      acCode: service?.acIdent,
      acClassif: service?.acClassif,
      acDescr: undefined,
      acCustTariff: service?.acCustTariff,
      tHeSetItemExcises: undefined,
      tHeSetItemExtItemSubj: undefined,
    },
    anDimWeight: 0,
    tHeMoveItemSerialNo: [],
    tHeLinkMoveItemOrderItem: undefined,
    tHeLinkMoveItemMoveItemAs: undefined,
    tHeLinkMoveItemMoveItemANavigations: undefined,
  };
}

/** By customs tariff, as the ERP lists them. */
function exciseEntries(lines: readonly BerthLine[]) {
  const groups = groupBy(lines.filter(hasExcise), ({ service }) => service?.acCustTariff);
  return [...groups.values()].flat().map((line) => {
    const { anExciseValue, anExcisePercent, dutyName, dutyAcSetOfTax } = line.service ?? {};
    return {
      anValue: anExciseValue ?? 0,
      anValuePercent: anExcisePercent ?? 0,
      anPvvalue: berthAmounts(line).line.excise,
      acSetOfTaxNavigation: { acName: dutyName, acSetOfTax: dutyAcSetOfTax, acDutyType: dutyAcSetOfTax },
    };
  });
}
