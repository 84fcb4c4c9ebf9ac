import type { THeSetItemPagedQueryVariables, THeSetItemPagedSortField } from '../../server/types.generated.ts';
import type { DocumentType } from '../../session/user.ts';
import { truthy } from '../../text/strings.ts';
import { byKey, type TextKey } from '../../text/texts.ts';
import type { Filters } from '../../ui/lists/filters.ts';

/** The name under which the app remembers the chosen category, for as long as a document is entered. */
export const chosenCategory = 'article-picker-master-detail-page';

interface ArticleFilters {
  /** The payer's code: the prices agreed with them are shown. */
  acSubject: string | undefined;
  acWarehouse: string;
  showOnlyInStock: boolean;
  acClassifIn: string;
  onlyWithCustomerContractPrices: boolean;
}

type Variables = Pick<
  THeSetItemPagedQueryVariables,
  'subject' | 'acWarehouse' | 'showOnlyInStock' | 'articleSearchShowOnlyWhereAcClassifIsIn' | 'onlyWithCustomerContractPrices'
>;

/** The filters that the user can set, with the document type's own at the beginning. */
export const articleFilters = (
  type: DocumentType,
  { subject, warehouse }: { subject: string | undefined; warehouse: string },
): Filters<ArticleFilters, Variables> => {
  const classes = type.articleSearchShowOnlyWhereAcClassifIsIn;
  return {
    acSubject: { label: byKey('acSubject'), default: subject, condition: (subject) => ({ subject }) },
    acWarehouse: { label: byKey('acWarehouse'), default: warehouse, required: true, condition: (acWarehouse) => ({ acWarehouse }) },
    showOnlyInStock: {
      label: byKey('showOnlyInStock'),
      default: type.articleSearchShowOnlyInStock,
      required: true,
      choose: ({ showOnlyInStock }) => ({ showOnlyInStock: !showOnlyInStock }),
      condition: (showOnlyInStock) => ({ showOnlyInStock }),
    },
    acClassifIn: {
      label: byKey('acClassifIn'),
      default: classes?.trim() ? classes : '',
      required: true,
      locked: truthy(classes),
      condition: (articleSearchShowOnlyWhereAcClassifIsIn) => ({ articleSearchShowOnlyWhereAcClassifIsIn }),
    },
    onlyWithCustomerContractPrices: {
      label: byKey('onlyWithCustomerContractPrices'),
      default: type.showOnlyArticlesWithCustomerContractPrice ?? false,
      required: true,
      locked: type.showOnlyArticlesWithCustomerContractPrice === true,
      choose: ({ onlyWithCustomerContractPrices: only }) => ({ onlyWithCustomerContractPrices: !only }),
      // The server wants to know whose.
      condition: (only, { acSubject }) => ({ onlyWithCustomerContractPrices: only ? acSubject : undefined }),
    },
  };
};

/** The conditions of the document type, which the user can't change. */
export const typeVariables = (type: DocumentType) => ({
  acFieldsAContains: type.articleSearchShowOnlyWhereAcFieldsAIs ?? '',
  ignoreWarehouse: type.showAllItemsIgnoringWarehouse === true,
  // Below nothing: articles whose stock was booked too late are there as well.
  minStock: type.articleSearchShowOnlyInStock ? 0 : -1e11,
  docTypeId: type.id,
  customContractPriceFilter: type.customContractPriceFilter,
  alwaysShowTheseAcSetOfItem: type.alwaysShowTheseAcSetOfItem,
});

export const sortFields: Record<Exclude<THeSetItemPagedSortField, '%future added value'>, TextKey> = {
  AC_IDENT: 'THeSetItemPagedSortField.acIdent',
  AC_NAME: 'THeSetItemPagedSortField.acName',
  AC_NOTE: 'THeSetItemPagedSortField.acNote',
  AC_SET_OF_ITEM: 'THeSetItemPagedSortField.acSetOfItem',
  AC_CLASSIF: 'THeSetItemPagedSortField.acClassif',
  AC_CLASSIF2: 'THeSetItemPagedSortField.acClassif2',
  AC_SUPPLIER: 'THeSetItemPagedSortField.acSupplier',
  AC_DEPT: 'THeSetItemPagedSortField.acDept',
};
