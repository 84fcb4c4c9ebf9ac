import { sql } from 'kysely';
import type { DocumentType } from '../../session/user.ts';
import type { Db } from '../../storage/queries.ts';

interface Beginning {
  type: DocumentType;
  /** The type that it is made from. */
  from?: DocumentType;
  currency: string;
}

/** Begins a document that lives on this device only, and answers its identity. */
export async function startDetachedDocument(db: Db, { type, from, currency }: Beginning): Promise<string> {
  const acId = crypto.randomUUID();
  await db
    .insertInto('detachedDocument')
    .values({ acId, acWarehouse: type.warehouseName, acCurrency: currency, anToVamoDocId: type.id, anFromVamoDocId: from?.id })
    .execute();
  return acId;
}

const change = (db: Db, acId: string) => db.updateTable('detachedDocument').where('acId', '=', acId);

/** Sets the document's customer and, with them, who pays. False, and nothing changes, when one of them isn't on this device. */
export async function setIssuer(db: Db, acId: string, code: string): Promise<boolean> {
  const issuer = await customerOnDevice(db, code);
  const payer = issuer && (issuer.acPayer ? await customerOnDevice(db, issuer.acPayer) : issuer);
  if (!payer) return false;
  await change(db, acId).set({ acIssuer: issuer.acSubject, acPayer: payer.acSubject }).execute();
  return true;
}

/** Sets who pays for the document. False: the payer isn't on this device. */
export async function setPayer(db: Db, acId: string, acPayer: string): Promise<boolean> {
  await change(db, acId).set({ acPayer }).execute();
  return !!(await customerOnDevice(db, acPayer));
}

export const setWarehouse = (db: Db, acId: string, acWarehouse: string) => change(db, acId).set({ acWarehouse }).execute();

const customerOnDevice = (db: Db, code: string) =>
  db.selectFrom('pantheonTHeSetSubj').select(['acSubject', 'acPayer']).where('acSubject', '=', code.trim()).executeTakeFirst();

/** The header of a document that stays on this device. Whom the device doesn't know has no name there. */
export const detachedHeader = (db: Db, acId: string) =>
  db
    .selectFrom('detachedDocument as document')
    .leftJoin('pantheonTHeSetSubj as issuer', (join) => join.on('issuer.acSubject', '=', sql`trim(document.ac_issuer)`))
    .leftJoin('pantheonTHeSetSubj as payer', (join) => join.on('payer.acSubject', '=', sql`trim(document.ac_payer)`))
    .leftJoin('pantheonTHeSetSubj as warehouse', (join) => join.on('warehouse.acSubject', '=', sql`trim(document.ac_warehouse)`))
    .select(['document.acIssuer', 'document.acPayer', 'document.acWarehouse', 'document.acCurrency'])
    .select(['issuer.acSubject as issuer', 'payer.acSubject as payer', 'payer.anRebate', 'warehouse.acSubject as warehouse'])
    .select(['issuer.acName2 as issuerName', 'payer.acName2 as payerName'])
    .where('document.acId', '=', acId);

/** The lines of a document that stays on this device, in the order in which they were entered. */
export const detachedLines = (db: Db, acId: string) =>
  db
    .selectFrom('detachedDocumentItem as item')
    .leftJoin('pantheonTHeSetItem as article', 'article.acIdent', 'item.acIdent')
    .selectAll('item')
    .select([sql<number>`item.rowid`.as('row'), 'article.acName', 'article.acUm'])
    .where('item.acId', '=', acId)
    .orderBy(sql`item.rowid`);
