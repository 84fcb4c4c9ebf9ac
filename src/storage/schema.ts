import {
  pantheonTHeSetItem,
  pantheonTHeSetItemCateg,
  pantheonTHeSetItemExtItemSubj,
  pantheonTHeSetItemPriceForWrh,
} from './tables/articles.ts';
import {
  pantheonTHeSetPostCode,
  pantheonTHeSetSubj,
  pantheonTHeSetSubjContact,
  pantheonTHeSetSubjPriceCateg,
  pantheonTHeSetSubjPriceItem,
} from './tables/customers.ts';
import { detachedDocument, detachedDocumentItem } from './tables/detachedDocuments.ts';
import { deletedKeyValueIds, keyValueStorage } from './tables/keyValues.ts';
import { pantheonTHeSetDelMet, pantheonTHeSetPayMet } from './tables/methods.ts';
import {
  pantheonTHeMove,
  pantheonTHeMoveFiscalization,
  pantheonTHeMoveItem,
  pantheonTHeMoveItemSerialNo,
  pantheonTHeOrder,
  pantheonTHeOrderItem,
  pantheonTPaSetDocTypeStat,
} from './tables/moves.ts';
import {
  pantheonTHeSetItemSnt,
  pantheonTHeSetItemSntitem,
  pantheonTHeSetItemSntSerialNo,
  pantheonTHeStock,
  pantheonTHeStockSerialNo,
} from './tables/stock.ts';
import type { RowOf } from './tables/table.ts';
import { pantheonTHeSetCustTariff, pantheonTHeSetDocText, pantheonTHeSetDuty, pantheonTHeSetTax } from './tables/taxes.ts';
import { einvoiceArtifactQueueEntries, signedDocumentQueue } from './tables/waiting.ts';

/**
 * Written into every file. It stays when a table or column is added: each file gets what it lacks when it is opened, whatever its version
 * (upgrades.ts).
 */
export const schemaVersion = 38;

/** Every table of a user's file, in the order in which they are made. */
export const tables = {
  einvoiceArtifactQueueEntries,
  pantheonTHeSetItem,
  pantheonTHeStock,
  keyValueStorage,
  pantheonTHeSetTax,
  pantheonTHeSetCustTariff,
  pantheonTHeSetDuty,
  pantheonTHeSetSubjPriceItem,
  pantheonTHeSetItemPriceForWrh,
  pantheonTHeSetItemCateg,
  pantheonTHeSetItemExtItemSubj,
  pantheonTHeSetSubj,
  pantheonTHeSetPostCode,
  pantheonTHeSetPayMet,
  pantheonTHeMove,
  pantheonTHeMoveFiscalization,
  pantheonTHeMoveItemSerialNo,
  pantheonTHeMoveItem,
  pantheonTHeOrder,
  pantheonTHeOrderItem,
  pantheonTPaSetDocTypeStat,
  pantheonTHeSetDelMet,
  pantheonTHeSetSubjPriceCateg,
  detachedDocument,
  detachedDocumentItem,
  pantheonTHeStockSerialNo,
  pantheonTHeSetItemSnt,
  pantheonTHeSetItemSntitem,
  pantheonTHeSetItemSntSerialNo,
  pantheonTHeSetSubjContact,
  deletedKeyValueIds,
  signedDocumentQueue,
  pantheonTHeSetDocText,
};

export type TableName = keyof typeof tables;

/** The tables' rows, for typed queries. */
export type Schema = { [Name in TableName]: RowOf<(typeof tables)[Name]> };
