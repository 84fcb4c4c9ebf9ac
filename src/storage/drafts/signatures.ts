import type { Db } from '../queries.ts';
import { deleteForGood, getBytes, putBytes } from './keyValues.ts';

/** Keeps the picture of what a customer signed on a work order, for its printout and its conclusion. */
export const storeSignature = (db: Db, workOrder: string, picture: Uint8Array) =>
  putBytes(db, { context: 'signatures', key: workOrder }, picture);

export const getSignature = (db: Db, workOrder: string) => getBytes(db, { context: 'signatures', key: workOrder });

/** Once the work order is concluded with it, another conclusion is signed anew. */
export const forgetSignature = (db: Db, workOrder: string) => deleteForGood(db, { context: 'signatures', key: workOrder });
