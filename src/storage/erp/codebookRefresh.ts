import { sql } from 'kysely';
import { selectEntries } from '../drafts/keyValues.ts';
import type { Db } from '../queries.ts';
import { type Schema, type TableName, tables } from '../schema.ts';
import { type Seconds, secondsNow } from '../seconds.ts';

/** The tables that copy a codebook of the ERP: their rows say when the ERP changed them. */
type CodebookTable = { [Name in TableName]: 'adTimeChg' extends keyof Schema[Name] ? Name : never }[TableName];

/**
 * The codebooks that are kept for work without a connection, in the order in which they are downloaded. Articles come last: with them the device
 * counts as ready, so prices, taxes and customers must be there before.
 */
export const codebooks = {
  tarrifs: 'pantheonTHeSetCustTariff',
  taxes: 'pantheonTHeSetDuty',
  classifs: 'pantheonTHeSetItemCateg',
  subjCodes: 'pantheonTHeSetItemExtItemSubj',
  warehousePrices: 'pantheonTHeSetItemPriceForWrh',
  stock: 'pantheonTHeStock',
  payMethods: 'pantheonTHeSetPayMet',
  postCodes: 'pantheonTHeSetPostCode',
  subjPrices: 'pantheonTHeSetSubjPriceItem',
  subjects: 'pantheonTHeSetSubj',
  taxTypes: 'pantheonTHeSetTax',
  docTexts: 'pantheonTHeSetDocText',
  subjCategPrices: 'pantheonTHeSetSubjPriceCateg',
  deliveryMethods: 'pantheonTHeSetDelMet',
  stockSerialNumbers: 'pantheonTHeStockSerialNo',
  serialNumberDefinitions: 'pantheonTHeSetItemSntSerialNo',
  serialNumberTypes: 'pantheonTHeSetItemSnt',
  serialNumberItems: 'pantheonTHeSetItemSntitem',
  setSubjContacts: 'pantheonTHeSetSubjContact',
  idents: 'pantheonTHeSetItem',
} as const satisfies Record<string, CodebookTable>;

export type CodebookKind = keyof typeof codebooks;

/** All of them have the columns that are used here, which Kysely can't see. */
const tableOf = (codebook: CodebookKind) => codebooks[codebook] as 'pantheonTHeStock';

/**
 * When the ERP last changed a record that is here; a download asks for what changed since. There is no answer, and the download asks for
 * everything, when a load was interrupted: nobody knows what is missing.
 */
export async function latestChange(db: Db, codebook: CodebookKind): Promise<Seconds | undefined> {
  const unfinished = selectEntries(db, { context: 'unfinished_load', key: codebooks[codebook] });
  const newest = await db
    .selectFrom(tableOf(codebook))
    .select((eb) => eb.fn.max('adTimeChg').as('adTimeChg'))
    .where((eb) => eb.not(eb.exists(unfinished)))
    // Earlier versions of the app kept times that lay in the future.
    .where('adTimeChg', '<=', secondsNow())
    .executeTakeFirst();
  return newest?.adTimeChg ?? undefined;
}

export const countRecords = (db: Db, codebook: CodebookKind) =>
  db.selectFrom(tableOf(codebook)).select((eb) => eb.fn.countAll<number>().as('count'));

/** Finds out whether there are articles here. They are downloaded last: a user who has them can work without a connection. */
export const selectAnyArticle = (db: Db) => db.selectFrom('pantheonTHeSetItem').select('acIdent').limit(1);

/** Whether the user has nothing on this device yet; the numbers of bills, which the app learns by itself, don't count. */
export async function isEmpty(db: Db): Promise<boolean> {
  for (const table of Object.keys(tables) as TableName[]) {
    const row = await db
      .selectFrom(table)
      .select((eb) => eb.lit(1).as('one'))
      .where(table === 'keyValueStorage' ? sql<boolean>`context <> 'document_ackeys'` : sql<boolean>`true`)
      .limit(1)
      .executeTakeFirst();
    if (row) return false;
  }
  return true;
}
