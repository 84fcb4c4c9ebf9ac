import { GetVaDmsxmlitemsQuery, UpdateVaDmsxmlitemMutation } from '../../files/xmlItems.generated.ts';
import { changeToldByCaller, handledMutation } from '../../server/handled.ts';
import { askForScreen } from '../../server/useAnswer.ts';
import { withoutNulls } from '../../server/withoutNulls.ts';
import { byKey } from '../../text/texts.ts';

export async function readXmlItems(anDocumentQId: number) {
  const { dmsXmlItemsForDocument: items } = await askForScreen(GetVaDmsxmlitemsQuery, { anDocumentQId });
  return withoutNulls(items);
}

export type XmlItem = Awaited<ReturnType<typeof readXmlItems>>[number];

export type Booking = Partial<Pick<XmlItem, 'acIdent' | 'acDept' | 'acCostBearer'>>;

/** Changes how a line is booked. A colleague may have changed the rest meanwhile: it goes out as the server has it now. */
export async function book({ anDocumentQid, anId }: XmlItem, change: Booking): Promise<void> {
  const now = (await readXmlItems(anDocumentQid)).find((item) => item.anId === anId);
  if (!now || anId === null) throw new Error(byKey('xml_item_is_gone'));
  const { acIdent, acDept, acCostBearer } = { ...now, ...change };
  const dto = { anDocumentQId: anDocumentQid, anId, acIdent, acDept, acCostBearer };
  await handledMutation(UpdateVaDmsxmlitemMutation, { dto }, changeToldByCaller);
}
