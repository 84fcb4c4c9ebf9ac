import type { Customer } from '../../customers/customer.ts';
import type { PrintableMove } from '../../printing/papers/corrections.ts';
import { clerkOf, ownFields, partyOf } from '../../printing/papers/unsentMove.ts';
import { asAnswer } from '../../server/imitation.ts';
import type { THeMovePDFQuery } from '../../server/types.generated.ts';
import { companyCurrency, type DocumentType, documentTypes, type User } from '../../session/user.ts';
import { groupBy } from '../../text/records/groupBy.ts';
import { sum } from '../../text/round.ts';
import { isSameText, truthy } from '../../text/strings.ts';
import { entryFields, entryText } from '../arbitraryFields/entryValues.ts';
import { fiscalNumber, issuedKey, readAcKey } from '../documentKeys.ts';
import type { Draft } from '../drafts/draft.ts';
import { withDates } from '../drafts/draftHeader.ts';
import type { DraftLine } from '../drafts/draftLine.ts';
import { lineAmounts } from '../prices/lineAmounts.ts';
import { draftTotals } from '../prices/totals.ts';
import type { Conclusion } from './documentInputs.ts';
import { sentSerials } from './lineInputs.ts';
import { sentLines } from './sentLines.ts';

/** Who sells, for which company. */
type Seller = Pick<User, 'companySettings' | 'pantheonUser'>;

/** A goods move to print that the server doesn't have yet, as it would answer it. The draft has its number. */
export function offlineMove(draft: Draft, conclusion: Conclusion, seller: Seller): PrintableMove {
  const { type, printTime, protectiveCode } = conclusion;
  const { customer, documentCounter, warehouse } = draft;
  const { adDate, adDateDue } = withDates(draft, printTime);
  const totals = draftTotals(draft, type);
  const clerk = clerkOf(seller);
  const answer = asAnswer<THeMovePDFQuery>({
    singleTHeMove: {
      acKey: issuedKey(draft, type, printTime),
      acDocType: type.type,
      acCurrency: companyCurrency(seller.companySettings),
      acNote: draft.note,
      acPayMethod: draft.acPayMethod,
      acPayMethodNavigation: {
        acName: draft.acPayMethodName,
        acFiscalGroup: draft.acPayMethodFiscalGroup,
        acPaymentType: draft.acPayMethodPaymentType,
      },
      acDeliveryNavigation: { acName: draft.acDeliveryName },
      acIssuer: warehouse?.acSubject,
      acIssuerNavigation: undefined,
      ...payerOf(customer),
      acPrsn3: customer?.acSubject,
      acPrsn3Navigation: customer && partyOf(customer),
      acContactPrsn: draft.contact,
      acContactPrsn3: undefined,
      acDept: undefined,
      acDoc1: draft.acDoc1,
      adDateDoc1: draft.adDateDoc1,
      acDoc2: draft.acDoc2,
      adDateDoc2: draft.adDateDoc2,
      adDate,
      adDateDue,
      adDateTimePrint: printTime.toISOString(),
      adTimeIns: undefined,
      anClerkNavigation: clerk,
      anNoteClerkNavigation: clerk,
      anValue: totals.totalBeforeRebate,
      anDiscount: totals.rebateTotal,
      anVat: sum([totals.vatTotal, totals.exciseTotal]),
      anForPay: totals.forPayTotal,
      tHeMoveItem: sentLines(draft, type).map((line) => printedLine(line, customer, conclusion)),
      ...ownFields(enteredFields(draft, type)),
    },
    singleVHeMoveFiscalisation: {
      acHrfiskalNumber: fiscalNumber(documentCounter, type, { missingMark: 'null' }),
      acZik: protectiveCode,
      acJir: undefined,
    },
    vOpMoveBank: undefined,
    signedDocument: undefined,
    tHeMoveItemExciseOuts: exciseLines(draft, conclusion),
  });
  return { ...answer, corrected: draft.corrected };
}

/** The delivery notes that a draft is made from, as the server would name them. */
export function deliveryNotesBehind({ fromDocAcKeys = [] }: Pick<Draft, 'fromDocAcKeys'>, user: User): string {
  const types = documentTypes(user).filter(({ functionality }) => /^DELIVERY_NOTES(_FROM_ORDER)?$/.test(functionality));
  return fromDocAcKeys.filter((acKey) => types.some(({ type }) => type === readAcKey(acKey).docType)).join(', ');
}

/** The bill names the payer: the customer, or another one in their place. */
function payerOf(customer: Customer | undefined) {
  const { acSubject, acPayer, acPayerNavigation } = customer ?? {};
  const isOther = truthy(acPayer) && !isSameText(acPayer, acSubject);
  const record = isOther ? acPayerNavigation : customer;
  return { acReceiver: isOther ? acPayer : acSubject, acReceiverNavigation: record ? partyOf(record) : undefined };
}

/** The company's own fields as the user has filled them in, by the names under which the ERP keeps them. */
const enteredFields = (draft: Draft, type: DocumentType) =>
  Object.fromEntries(entryFields(type).map((field) => [field.fieldReference?.trim() ?? '', entryText(draft, field)]));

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
    acIdentNavigation: {
      acCode: article?.acCode,
      acClassif: article?.acClassif,
      acDescr: undefined,
      acCustTariff: article?.acCustTariff,
      tHeSetItemExcises: undefined,
      tHeSetItemExtItemSubj: article?.tHeSetItemExtItemSubj?.map(
        (own) => own && { acCode: own.acCode, acSubject: own.acSubject, acName: undefined },
      ),
    },
    acVatcode,
    acVatcodeNavigation: {
      acVatcode,
      acName: tax?.acName,
      anVat: tax?.anVat ?? article?.anVat ?? 0,
      acStatementNavigation: tax?.acStatementNavigation,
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
    anDimWeight: article?.anDimWeight ?? 0,
    tHeMoveItemSerialNo: sentSerials(line)?.map(({ serialNumber, quantity }) => ({ acSerialNo: serialNumber, anQty: quantity })),
    tHeLinkMoveItemOrderItem: undefined,
    tHeLinkMoveItemMoveItemAs: undefined,
    tHeLinkMoveItemMoveItemANavigations: undefined,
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
