import type { Db } from '../queries.ts';
import { deleteForGood, getBytes, getText, putBytes, putText } from './keyValues.ts';

const pictureOf = (workOrder: string) => ({ context: 'signatures', key: workOrder }) as const;
const paperOf = (workOrder: string) => ({ context: 'signatures', key: `${workOrder} paper` }) as const;

/**
 * Keeps the picture of what a customer signed on a work order, for its printout and its conclusion. `paper` says all that stood there; a signature
 * that was given in advance has none.
 */
export async function storeSignature(db: Db, workOrder: string, picture: Uint8Array, paper = ''): Promise<void> {
  await putText(db, paperOf(workOrder), paper);
  await putBytes(db, pictureOf(workOrder), picture);
}

export const getSignature = (db: Db, workOrder: string) => getBytes(db, pictureOf(workOrder));
export const getSignedPaper = (db: Db, workOrder: string) => getText(db, paperOf(workOrder));

/** Once the work order is concluded with it, another conclusion is signed anew. */
export async function forgetSignature(db: Db, workOrder: string): Promise<void> {
  await deleteForGood(db, pictureOf(workOrder));
  await deleteForGood(db, paperOf(workOrder));
}
