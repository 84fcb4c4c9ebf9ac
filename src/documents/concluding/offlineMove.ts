import type { Customer } from '../../customers/customer.ts';
import type { THeMovePDFQuery } from '../../server/types.generated.ts';
import { companyCurrency, documentTypes, type User } from '../../session/user.ts';
import { groupBy } from '../../text/records/groupBy.ts';
import { sum } from '../../text/round.ts';
import { truthy } from '../../text/strings.ts';
import { fiscalNumber, issuedKey, readAcKey } from '../documentKeys.ts';
import type { Draft } from '../drafts/draft.ts';
import { withDates } from '../drafts/draftHeader.ts';
import type { DraftLine } from '../drafts/draftLine.ts';
import { lineAmounts } from '../prices/lineAmounts.ts';
import { draftTotals } from '../prices/totals.ts';
import type { Conclusion } from './documentInputs.ts';

/** A record of the server, as far as this device can know it. */
type Known<T> = T extends (infer Element)[] ? Known<Element>[] : T extends object ? { [Name in keyof T]?: Known<T[Name]> } : T;

/** Who sells, for which company. */
type Seller = Pick<User, 'companySettings' | 'pantheonUser'>;

/** What the server would answer for printing a goods move that it doesn't have yet. The draft has its number. */
export function offlineMove(draft: Draft, conclusion: Conclusion, seller: Seller): THeMovePDFQuery {
  const { type, printTime, protectiveCode } = conclusion;
  const { customer, documentCounter } = draft;
  const { adDate, adDateDue } = withDates(draft, printTime);
  const totals = draftTotals(draft, type);
  const clerk = clerkOf(seller);
  const move: Known<THeMovePDFQuery> = {
    singleTHeMove: {
      acKey: issuedKey(draft, type, printTime),
      acCurrency: companyCurrency(seller.companySettings),
      acNote: draft.note,
      acPayMethodNavigation: {
        acName: draft.acPayMethodName,
        acFiscalGroup: draft.acPayMethodFiscalGroup,
        acPaymentType: draft.acPayMethodPaymentType,
      },
      ...(customer && parties(customer)),
      adDate,
      adDateDue,
      adDateTimePrint: printTime.toISOString(),
      anClerkNavigation: clerk,
      anNoteClerkNavigation: clerk,
      anValue: totals.totalBeforeRebate,
      anDiscount: totals.rebateTotal,
      anVat: sum([totals.vatTotal, totals.exciseTotal]),
      anForPay: totals.forPayTotal,
      tHeMoveItem: draft.items.map((line) => printedLine(line, customer, conclusion)),
    },
    singleVHeMoveFiscalisation: { acHrfiskalNumber: fiscalNumber(documentCounter, type, { missingMark: 'null' }), acZik: protectiveCode },
    tHeMoveItemExciseOuts: exciseLines(draft, conclusion),
  };
  return move as THeMovePDFQuery;
}

/** The delivery notes that a draft is made from, as the server would name them. */
export function deliveryNotesBehind({ fromDocAcKeys = [] }: Pick<Draft, 'fromDocAcKeys'>, user: User): string {
  const types = documentTypes(user).filter(({ functionality }) => /^DELIVERY_NOTES(_FROM_ORDER)?$/.test(functionality));
  return fromDocAcKeys.filter((acKey) => types.some(({ type }) => type === readAcKey(acKey).docType)).join(', ');
}

/** The ERP keeps the worker's names in one text. */
function clerkOf({ pantheonUser }: Seller) {
  const names = pantheonUser?.pantheonAcWorker?.split(' ') ?? [];
  return { acName: names.at(0) ?? '', acSurname: names.at(-1) ?? '' };
}

function parties({ acSubject, acName2, acAddress, acPost, acPin, acWayOfSale }: Customer) {
  const place = { acName2, acAddress, acWayOfSale, acPostNavigation: { acPost, acName: '' } };
  return {
    acPrsn3: acSubject,
    acPrsn3Navigation: { ...place, acPost },
    acReceiver: acSubject,
    acReceiverNavigation: { ...place, acPin },
  };
}

function printedLine(line: DraftLine, customer: Customer | undefined, { type }: Conclusion) {
  const { article, entered } = line;
  const { unit, line: whole, rebate } = lineAmounts(line, customer, type);
  const tax = article?.acVatCodeNavigation;
  const acVatcode = tax?.acVatcode ?? article?.acVatcode;
  return {
    acIdent: article?.acIdent,
    acName: article?.acName,
    acUm: article?.acUm,
    acNote: entered.note,
    acIdentNavigation: { acCode: article?.acCode, acClassif: article?.acClassif },
    acVatcode,
    acVatcodeNavigation: {
      acVatcode,
      acName: tax?.acName,
      anVat: tax?.anVat ?? article?.anVat ?? 0,
      acStatementNavigation: tax?.acStatementNavigation ?? undefined,
    },
    anQty: entered.quantity,
    anPrice: unit.priceBeforeRebate,
    anRtprice: unit.fullTotal,
    anRebate: rebate,
    anVat: article?.anVat ?? 0,
    anPvvat: whole.vat,
    anPvocvat: whole.vat,
    anPvexcise: whole.excise,
    anPvforPay: whole.total,
    anDimWeight: 0,
    tHeMoveItemSerialNo: [],
  };
}

/** By customs tariff, in the order in which each first occurs. */
function exciseLines({ items, customer }: Draft, { type }: Conclusion) {
  const isCharged = ({ article }: DraftLine) => {
    const tariff = article?.acCustTariffNavigation;
    return !!article && (!tariff || !!tariff.anExciseValue || !!tariff.anExcisePercent);
  };
  const byTariff = groupBy(items.filter(isCharged), ({ article }) => article?.acCustTariffNavigation?.acCustTariff);
  return [...byTariff.values()].flat().map((line) => {
    const tariff = line.article?.acCustTariffNavigation;
    const duty = tariff?.acSetOfTaxNavigation;
    return {
      anPvvalue: lineAmounts(line, customer, type).line.excise,
      anValuePercent: tariff?.anExcisePercent ?? 0,
      anValue: tariff?.anExciseValue ?? 0,
      acSetOfTaxNavigation: {
        acSetOfTax: tariff?.acCustTariff,
        acName: [duty?.acName, tariff?.acCustTariff].find(truthy) ?? '- ',
        acDutyType: duty?.acDutyType,
      },
    };
  });
}
