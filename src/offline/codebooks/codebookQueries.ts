import type { Operation } from '../../server/operation.ts';
import { documentTypes, type User } from '../../session/user.ts';
import type { CodebookKind } from '../../storage/erp/codebookRefresh.ts';
import {
  PlainTHeSetCustTariffsQuery,
  PlainTHeSetDelMetsQuery,
  PlainTHeSetDocTextsQuery,
  PlainTHeSetDutiesQuery,
  PlainTHeSetItemCategsQuery,
  PlainTHeSetItemExtItemSubjsQuery,
  PlainTHeSetItemPriceForWrhsAllQuery,
  PlainTHeSetItemPriceForWrhsQuery,
  PlainTHeSetItemSntitemQuery,
  PlainTHeSetItemSntQuery,
  PlainTHeSetItemSntserialNoQuery,
  PlainTHeSetItemsQuery,
  PlainTHeSetPayMetsQuery,
  PlainTHeSetPostCodesQuery,
  PlainTHeSetSubjContactQuery,
  PlainTHeSetSubjPriceCategQuery,
  PlainTHeSetSubjPriceItemsQuery,
  PlainTHeSetSubjsQuery,
  PlainTHeSetTaxesQuery,
  PlainTHeStockSerialNoQuery,
  PlainTHeStocksAllQuery,
  PlainTHeStocksQuery,
} from './codebooks.generated.ts';

type Query<Variables> = Operation<unknown, Variables>;

export const codebookQueries: Record<CodebookKind, Query<{ adTimeChg: string }>> = {
  tarrifs: PlainTHeSetCustTariffsQuery,
  taxes: PlainTHeSetDutiesQuery,
  classifs: PlainTHeSetItemCategsQuery,
  subjCodes: PlainTHeSetItemExtItemSubjsQuery,
  warehousePrices: PlainTHeSetItemPriceForWrhsAllQuery,
  stock: PlainTHeStocksAllQuery,
  payMethods: PlainTHeSetPayMetsQuery,
  postCodes: PlainTHeSetPostCodesQuery,
  subjPrices: PlainTHeSetSubjPriceItemsQuery,
  subjects: PlainTHeSetSubjsQuery,
  taxTypes: PlainTHeSetTaxesQuery,
  docTexts: PlainTHeSetDocTextsQuery,
  subjCategPrices: PlainTHeSetSubjPriceCategQuery,
  deliveryMethods: PlainTHeSetDelMetsQuery,
  stockSerialNumbers: PlainTHeStockSerialNoQuery,
  serialNumberDefinitions: PlainTHeSetItemSntserialNoQuery,
  serialNumberTypes: PlainTHeSetItemSntQuery,
  serialNumberItems: PlainTHeSetItemSntitemQuery,
  setSubjContacts: PlainTHeSetSubjContactQuery,
  idents: PlainTHeSetItemsQuery,
};

/** The codebooks that can be asked for some warehouses alone. */
export const warehouseQueries: Partial<Record<CodebookKind, Query<{ adTimeChg: string; warehouses: string[] }>>> = {
  warehousePrices: PlainTHeSetItemPriceForWrhsQuery,
  stock: PlainTHeStocksQuery,
};

export type Warehouses = 'all' | string[];

/** The warehouses that the user's document types name; all when one of the types names none. */
export function warehousesOf(user: User | undefined): Warehouses {
  const types = documentTypes(user);
  if (types.some(({ warehouseName }) => !warehouseName)) return 'all';
  const named = types.flatMap(({ warehouseName, acIssuer, acReceiver }) => [warehouseName, acIssuer, acReceiver]);
  return [...new Set(named.filter((name) => name?.trim()))] as string[];
}

/** A download for some warehouses has brought all that others need. */
export const covers = (downloaded: Warehouses | undefined, wanted: Warehouses) =>
  downloaded === 'all' || (wanted !== 'all' && wanted.every((warehouse) => downloaded?.includes(warehouse)));
