import { type Customer, isOneOff } from '../customers/customer.ts';
import { fiscalNumber, makeAcKey } from '../documents/documentKeys.ts';
import type { BerthDraft, BerthLine } from '../documents/drafts/berthDraft.ts';
import type { SubmittingQOJInvoiceItemInput, SubmittingQOJInvoiceViewModelInput, THeMovePDFQuery } from '../server/types.generated.ts';
import type { DocumentType, User } from '../session/user.ts';
import { groupBy } from '../text/records/groupBy.ts';
import { firstNonZero, roundToCents, sum } from '../text/round.ts';
import { truthy } from '../text/strings.ts';
import { berthAmounts } from './berthAmounts.ts';

// What becomes of a berth invoice when it is concluded: what the server gets, and what prints until it has it.

/** In the ERP, everybody who isn't known there by name. */
export const endCustomer = 'Krajnji kupac';

interface Issue {
  type: Pick<DocumentType, 'type' | 'acWorkPlace' | 'acFiscalDevice'>;
  number: number;
  printTime: Date;
}

/** What is sent. The ERP gets each price as it was counted: its price list may change while the invoice waits. */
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

/** The ERP has no place for him but the note. */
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

/** What the lines come to, as the bill has it. Excise is rounded once for all of them. */
export function invoiceTotals(lines: readonly BerthLine[]) {
  const amounts = lines.map((line) => berthAmounts(line).line);
  const value = sum(amounts.map(({ total, excise }) => total - excise));
  const excise = roundToCents(sum(lines.filter(hasExcise).map((line) => berthAmounts(line).line.excise)));
  return { base: sum(amounts.map(({ basePrice }) => basePrice)), value, forPay: value + excise };
}

/** An article without a word about its fee counts too. */
const hasExcise = ({ service }: BerthLine) => !!service && (!!service.anExcise || !!service.anExciseP || service.anExcisePercent !== 0);

type Known<T> = T extends (infer Element)[] ? Known<Element>[] : T extends object ? { [Name in keyof T]?: Known<T[Name]> } : T;

/** What the server would answer for printing an invoice that it doesn't have yet. */
export function issuedInvoice(
  draft: BerthDraft,
  input: SubmittingQOJInvoiceViewModelInput,
  { type, number, printTime, user }: Issue & { user: Pick<User, 'pantheonUser'> },
): THeMovePDFQuery {
  const { customer, payMethod, items: lines = [] } = draft;
  const { value, forPay } = invoiceTotals(lines);
  const names = user.pantheonUser?.pantheonAcWorker?.trim().split(' ') ?? [];
  const clerk = { acName: names[0] ?? '', acSurname: names.at(-1) ?? '' };
  const place = { acPost: customer?.acPost, acName: '' };
  const address = { acName2: customer?.acName2, acAddress: customer?.acAddress, acPostNavigation: place };
  const move: Known<THeMovePDFQuery> = {
    singleTHeMove: {
      acKey: makeAcKey(type, number, printTime),
      adDate: input.date,
      acReceiver: input.customer?.acSubject,
      acPrsn3: input.customer?.acSubject,
      acNote: input.note,
      adDateTimePrint: printTime.toISOString(),
      acReceiverNavigation: { ...address, acPin: customer?.acPin },
      acPrsn3Navigation: { ...address, acPost: customer?.acPost },
      tHeMoveItem: lines.map(printedLine),
      acCurrency: 'EUR',
      anValue: value,
      anDiscount: 0,
      anVat: 0,
      anForPay: forPay,
      anNoteClerkNavigation: clerk,
      anClerkNavigation: clerk,
      acPayMethodNavigation: { acName: payMethod?.acName, acFiscalGroup: payMethod?.acFiscalGroup },
      acDoc1: input.boatName,
      acDoc2: input.berth,
      acDept: input.department,
    },
    singleVHeMoveFiscalisation: { acHrfiskalNumber: fiscalNumber(number, type) },
    tHeMoveItemExciseOuts: exciseEntries(lines),
  };
  return move as THeMovePDFQuery;
}

function printedLine({ service, entered, number }: BerthLine) {
  const { rebate, unit, line } = berthAmounts({ service, entered });
  const quantity = entered?.quantity ?? 0;
  const anVat = service?.anVAT ?? 0;
  return {
    anNo: number,
    acIdent: service?.acIdent,
    acName: service?.acName,
    acNote: entered?.acNote,
    anQty: quantity,
    anPrice: unit.basePrice,
    anRtprice: service?.anRtprice ?? 0,
    anRebate: rebate,
    anVat,
    acVatcodeNavigation: { anVat },
    anPvvat: unit.vat * quantity,
    anPvocvat: unit.vat * quantity,
    anPvforPay: line.total,
    anPvexcise: line.excise,
    acIdentNavigation: { acCode: service?.acIdent, acClassif: service?.acClassif },
    anDimWeight: 0,
    tHeMoveItemSerialNo: [],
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
