import { ownPrice } from '../../src/articles/prices.ts';
import { payingSubject } from '../../src/customers/customer.ts';
import { startOfCompanyDay } from '../../src/text/companyDays.ts';
import type { DocumentType, THeSetItem } from '../core/rows.generated.ts';
import type { Where } from '../core/selection.ts';
import type { Store } from '../core/store.ts';

export const validAt = (date: string): Where => ({
  adDateStart: { lte: date },
  or: [{ adDateEnd: { eq: null } }, { adDateEnd: { gte: date } }],
});

const latest = { adDateStart: 'DESC' } as const;

interface Asked {
  subject?: string | null;
  date: string;
  /** By the article's second classification. */
  classif2?: boolean | null;
}

/** The price that a customer's contract sets for an article, or for its class. */
export function contractPrice(store: Store, { acIdent, acClassif, acClassif2 }: THeSetItem, { subject, date, classif2 }: Asked) {
  if (!subject) return null;
  const valid = { acSubject: subject, ...validAt(date) };
  const own = store.row('THeSetSubjPriceItem', { acIdent, ...valid }, latest);
  const ofCategory = store.row('THeSetSubjPriceCateg', { acClassif: { eq: classif2 ? acClassif2 : acClassif }, ...valid }, latest);
  if (!own && !ofCategory) return null;
  return {
    cRetResult: '',
    nRetRabat: own?.anRebate || ofCategory?.anRebate || null,
    nRetRabat2: ofCategory?.anRebate2 ?? 0,
    nRetRabat3: ofCategory?.anRebate3 ?? 0,
    nRetCena: own?.anPrice || ofCategory?.anPrice || null,
    nRetCenaMP: own?.anSalePrice ?? 0,
  };
}

export interface Sale {
  acSubject: string | null | undefined;
  acWarehouse: string | null | undefined;
  type: DocumentType | undefined;
}

/** The price of an article where the app leaves it to the ERP. The user has seen a total before, so both go by one rule. */
export function agreedPrice(store: Store, article: THeSetItem, { acSubject, acWarehouse, type }: Sale): number {
  const date = startOfCompanyDay();
  const found = store.row('THeSetSubj', { acSubject: { eq: acSubject } });
  const payer = store.row('THeSetSubj', { acSubject: { eq: found?.acPayer } });
  const customer = found && { ...found, acPayerNavigation: payer ?? null };
  const subject = payingSubject(customer);
  const ofArticle = { acIdent: { eq: article.acIdent } };
  const priced = {
    ...article,
    tHeSetSubjPriceItem: store.rows('THeSetSubjPriceItem', {
      where: { ...ofArticle, acSubject: { eq: subject }, ...validAt(date) },
      order: latest,
    }),
    tHeSetItemPriceForWrh: store.rows('THeSetItemPriceForWrh', { where: { ...ofArticle, acWarehouse: { eq: acWarehouse } } }),
    pHE_SearchContrctPriceAcClassif: contractPrice(store, article, { subject, date }),
    pHE_SearchContrctPriceAcClassif2: contractPrice(store, article, { subject, date, classif2: true }),
  };
  return ownPrice(priced, customer, type);
}
