/*
 * Answers the questions about articles: the picker, the scan of a barcode, categories and
 * pictures, as well as changes to free texts and barcodes. The resolvers hold no state; they turn
 * their arguments into conditions and leave the selection to the store. The picker joins
 * conditions from its input, from the stock and from a document type, and a scan shares the stock
 * condition with it. A filter that is left blank becomes undefined or an empty condition and so
 * doesn't narrow the result. Attaching a barcode also extends the text that the picker searches,
 * which keeps both ways to an article in step.
 */
import type { Domain } from '../core/domain.ts';
import type { THeSetItem, THeSetItemPagedParametrizedDtoInput, THeSetItemPagedSortField } from '../core/rows.generated.ts';
import { chosen, otherField, type Where } from '../core/selection.ts';
import type { Store } from '../core/store.ts';
import { contractPrice, validAt } from './agreedPrice.ts';
import { seedArticles } from './articleSeeds.ts';
import { parcelPicture } from './parcelPicture.ts';

export const articles: Domain = {
  tables: {
    THeSetItem: {
      relations: {
        acVatCodeNavigation: { acVatcode: 'acVatcode' },
        acCustTariffNavigation: { acCustTariff: 'acCustTariff' },
        acClassifNavigation: { acClassif: 'acClassif' },
        acColumnNavigation: { acColumn: 'acColumn' },
        acSetOfItemNavigation: { acSetOfItem: 'acSetOfItem' },
        tHeStock: { acIdent: 'acIdent' },
        tHeStockSerialNos: { acIdent: 'acIdent' },
        tHeSetSubjPriceItem: { acIdent: 'acIdent' },
        tHeSetItemPriceForWrh: { acIdent: 'acIdent' },
        tHeSetItemExtItemSubj: { acIdent: 'acIdent' },
        tHeSetItemExcises: { acIdent: 'acIdent' },
      },
      search: ['acIdent', 'acName', 'barcodes'],
      indexes: ['acIdent, acActive', 'acName', 'acNote', 'acSetOfItem', 'acClassif2', 'acSupplier', 'acDept', 'acCode'],
    },
    THeSetItemCateg: {
      relations: { tHeSetItemAcClassifNavigations: { acClassif: 'acClassif' }, tHeSetSubjPriceCategs: { acClassif: 'acClassif' } },
    },
    THeSetItemExtItemSubj: { relations: { acIdentNavigation: { acIdent: 'acIdent' } }, indexes: ['acCode'] },
    THeSetItemExcise: { relations: { acSetOfTaxNavigation: { acSetOfTax: 'acSetOfTax' } } },
    THeSetItemSnt: { relations: { tHeSetItemSntserialNos: { acColumn: 'acColumn' }, tHeSetItemSntitems: { acColumn: 'acColumn' } } },
    THeStock: { indexes: ['acIdent, acWarehouse, anStock, anReserved', 'acWarehouse, anStock'] },
    THeStockSerialNo: { search: ['acSerialNo'] },
  },

  resolvers: {
    BaseQuery: {
      // Conditions are joined by "and", so a document type can only narrow what the input asks
      // for. Inactive articles and the one with an empty ident are left out whatever the input
      // says.
      tHeSetItemPagedParametrizedDto: (_, { after, first, dto }, { store }) =>
        store.page('THeSetItem', {
          after,
          first,
          search: dto?.search,
          where: {
            and: [{ acActive: 'T', acIdent: { neq: '' } }, ...asked(store, dto ?? {}), ...askedByDocumentType(store, dto?.docTypeId)],
          },
          order: dto?.sortField ? { [sortFields[dto.sortField]]: dto.sortDescending ? 'DESC' : 'ASC' } : { acIdent: 'ASC' },
        }),

      singleTHeSetItemParametrized: (_, { barcode: code, ...stock }, { store }) => {
        const acCode = code.trim();
        // Looks for the code among articles of one state, first in the rows of codes and then in
        // the article's own acCode.
        const find = (acActive: string) => {
          const found = { and: [{ acActive }, inStock(stock)] };
          // The article's state and stock are tested here already, through the relation. Otherwise
          // a code row of an inactive article would win and hide an active article that carries
          // the same code itself.
          const byCode = store.row('THeSetItemExtItemSubj', { acCode, acIdentNavigation: found });
          return store.row('THeSetItem', { and: [byCode ? { acIdent: byCode.acIdent } : { acCode }, found] });
        };
        // An article that is no longer sold is found too, so that a scan can say so.
        return find('T') ?? find('F');
      },

      // A category is listed only if at least one active article in it meets both filters
      // together; empty categories drop out.
      tHeSetItemCategPagedParametrized: (_, { where, order, after, first, acFieldsA, acSetOfItem }, { store }) => {
        const article = { acActive: 'T', acFieldsA: containing(acFieldsA), acSetOfItem: chosen(acSetOfItem) };
        return store.page('THeSetItemCateg', {
          order,
          after,
          first,
          where: { and: [where ?? {}, { tHeSetItemAcClassifNavigations: { some: article } }] },
        });
      },

      tHeSetItemPicture: (_, { acIdent }, { store }) => {
        // Articles of other sets, such as services in 703, get no picture.
        const article = store.row('THeSetItem', { acIdent, acSetOfItem: ['100', '300', '800'] });
        return article && parcelPicture(article.acClassif ?? '');
      },

      vaScansPaged: (_, { order, where, onlyActive }, { store }) =>
        store.page('VaPalletsView', { order, where: { and: [where ?? {}, onlyActive ? { acActive: 'T' } : {}] } }),
    },

    BaseMutation: {
      updateTHeSetItem: (_, { acIdent, updates }, { store }) => {
        // Undefined means that some field may not be changed; the answer is then empty and nothing
        // is written.
        const changes = freeTexts(updates);
        return changes && store.update('THeSetItem', { acIdent }, changes);
      },

      attachBarcodeToIdent: (_, { acIdent, barcode: code, acSubject, packageQuantity }, { store }) => {
        const acCode = code.trim();
        const article = store.row('THeSetItem', { acIdent });
        // The owner is sought by code alone, whatever the subject, so one code can't lead to two
        // articles. Attaching it again to its owner only renews subject and quantity.
        const owner = store.row('THeSetItemExtItemSubj', { acCode });
        if (!article || !acCode || (owner && owner.acIdent !== article.acIdent)) return false;
        if (owner) store.update('THeSetItemExtItemSubj', { acCode }, { acSubject, packageQuantity });
        else {
          store.insert('THeSetItemExtItemSubj', { acIdent: article.acIdent, acSubject, acCode, packageQuantity });
          // The picker searches this column and not the rows of codes, so without this step the
          // new code could be scanned but not found by search. Codes are set apart by a blank.
          store.update('THeSetItem', { acIdent }, { barcodes: `${article.barcodes ?? ''} ${acCode}` });
        }
        return true;
      },
    },

    THeSetItem: {
      pHE_SearchContrctPrice: (article, asked, { store }) => contractPrice(store, article, asked),
    },
  },

  seed: seedArticles,

  examples: {
    AttachBarcodeToIdent: () => ({ acIdent: 'VIJ-0001', barcode: '3850001234567', acSubject: '' }),
    SingleTHeFa: () => ({ inventNum: '100001', acType: 'OS' }),
    THeSetItemCategPaged: () => ({ acFieldsAContains: '', acSetOfItem: '' }),
    // Takes the barcode from an article with a row of stock in the same warehouse, since the scan
    // also demands such a row.
    THeSetItemExtItemSubjByBarcodeParametrized: (store) => {
      const stocked = store.row('THeStock', { acWarehouse: 'SKL-ZG' });
      return { acWarehouse: 'SKL-ZG', barcode: store.row('THeSetItemExtItemSubj', { acIdent: stocked?.acIdent })?.acCode };
    },
    UpdateTHeSetItem: () => ({ acIdent: 'VIJ-0001', updates: { acfieldsb: 'A-01-1' } }),
  },
};

/** The conditions of the article picker. Some sets, such as services, are offered whatever lies in the warehouse. */
function asked(store: Store, dto: THeSetItemPagedParametrizedDtoInput): Where[] {
  const always = listOf(dto.alwaysShowTheseAcSetOfItem);
  const classified = listOf(dto.articleSearchShowOnlyWhereAcClassifIsIn);
  const stocked = inStock(dto);
  // The two conditions on acClassif stand in separate objects because both must hold; in a single
  // object the second key would replace the first. The sets that are always shown escape only the
  // stock condition: the other filters still apply to them.
  return [
    { acFieldsA: containing(dto.acFieldsA), acClassif: chosen(dto.acClassif), acSetOfItem: chosen(dto.acSetOfItem) },
    { acClassif: chosen(classified) },
    always.length ? { or: [stocked, { acSetOfItem: always }] } : stocked,
    dto.onlyWithCustomerContractPrices ? underContract(store, dto.onlyWithCustomerContractPrices) : {},
  ];
}

/** The conditions that the settings of a document type put on its articles. */
function askedByDocumentType(store: Store, id: number | null | undefined): Where[] {
  // The names of the settings are put together below, letter by letter, so the row is read as a
  // plain record. No id, an id of 0 or an unknown one adds no conditions.
  const settings = id ? (store.row('DocumentType', { id }) as Record<string, unknown> | undefined) : undefined;
  if (!settings) return [];
  // For B, the setting articleSearchShowOnlyWhereAcFieldsBIs restricts acFieldSb. Texts start at B
  // and need only contain the setting, while the numbers below start at A and are compared as a
  // whole.
  const texts = [...'BCDEFGHIJ'].map((letter) => ({
    [`acFieldS${letter.toLowerCase()}`]: containing(settings[`articleSearchShowOnlyWhereAcFields${letter}Is`]),
  }));
  const numbers = [...'ABCDEFGHIJ'].map((letter) => ({
    [`anFieldN${letter.toLowerCase()}`]: settings[`articleSearchShowOnlyWhereAnFieldn${letter}Is`],
  }));
  return [...texts, ...numbers];
}

interface StockQuestion {
  acWarehouse?: string | null;
  ignoreWarehouse?: boolean | null;
  showOnlyInStock?: boolean | null;
}

/** An article belongs to a warehouse as soon as it has a row of stock there, even an empty one. */
function inStock({ acWarehouse, ignoreWarehouse, showOnlyInStock }: StockQuestion): Where {
  // Even an empty "some" would demand a row of stock, so articles without one, such as services,
  // need this way out.
  if (ignoreWarehouse && !showOnlyInStock) return {};
  const free = showOnlyInStock ? { anStock: { gt: otherField('anReserved') } } : {};
  // Warehouse and free quantity must hold for the same row: free pieces elsewhere don't help the
  // warehouse asked for. When the warehouse is ignored or not given, a row in any warehouse will
  // do.
  return { tHeStock: { some: { acWarehouse: (!ignoreWarehouse && acWarehouse) || undefined, ...free } } };
}

/**
 * Finds articles with a price agreed for themselves or for either of their two categories.
 * Validity is judged at the present moment, whereas contractPrice is handed the arguments of its
 * own query.
 */
function underContract(store: Store, acSubject: string): Where {
  const where = { acSubject, ...validAt(new Date().toISOString()) };
  const acIdent = store.rows('THeSetSubjPriceItem', { where }).map((price) => price.acIdent);
  const acClassif = store.rows('THeSetSubjPriceCateg', { where }).map((price) => price.acClassif);
  return { or: [{ acIdent }, { acClassif }, { acClassif2: acClassif }] };
}

const containing = (text: unknown) => (typeof text === 'string' && text.trim() ? { contains: text.trim() } : undefined);

/**
 * Splits at commas and semicolons and drops empty parts: "703, 704" gives 703 and 704, and a blank
 * text gives an empty list.
 */
const listOf = (text: string | null | undefined) => (text ?? '').split(/[,;]/).flatMap((part) => part.trim() || []);

/** The free texts of an article, whose names the company writes as it likes; undefined when something else is to be changed. */
function freeTexts(updates: unknown): Partial<THeSetItem> | undefined {
  const names = ['acFieldsA', ...[...'bcdefghij'].map((letter) => `acFieldS${letter}`)];
  const entries = Object.entries(updates ?? {});
  // The caller's spelling is replaced by the column's own: ACFIELDSB and acfieldsb both become
  // acFieldSb. Values are stored as text, so a number 7 becomes "7".
  const changes = entries.flatMap(([field, value]) =>
    names.filter((name) => name.toLowerCase() === field.toLowerCase()).map((name) => [name, String(value)]),
  );
  // A field matches one name at most, so fewer changes than entries means that an unknown field
  // was among them, and the whole update is refused. An empty update is refused too.
  return entries.length && changes.length >= entries.length ? Object.fromEntries(changes) : undefined;
}

/**
 * The "satisfies" makes the compiler complain when the generated type gains a sort field that has
 * no column here.
 */
const sortFields = {
  AC_IDENT: 'acIdent',
  AC_NAME: 'acName',
  AC_NOTE: 'acNote',
  AC_SET_OF_ITEM: 'acSetOfItem',
  AC_CLASSIF: 'acClassif',
  AC_CLASSIF2: 'acClassif2',
  AC_SUPPLIER: 'acSupplier',
  AC_DEPT: 'acDept',
} satisfies Record<THeSetItemPagedSortField, string>;
