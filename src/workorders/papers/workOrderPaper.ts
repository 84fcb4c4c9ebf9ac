import type { A4Paper, PdfSettings } from '../../pdf/a4.ts';
import type { WorkOrder } from '../editor/workOrder.ts';
import { olderPaper } from './olderPaper.ts';
import { standardPaper } from './standardPaper.ts';

/** The work order as the customer signs it, in the layout of the company. */
export function workOrderPaper(workOrder: WorkOrder, settings: PdfSettings): A4Paper {
  const { workMove: header } = workOrder;
  if (!header) throw new Error('Only a started work order is printed');
  const connection = settings.user.companySettings?.connectionName?.toLowerCase() ?? '';
  const layout = connection.includes('vesk') && !connection.includes('vamo') ? olderPaper : standardPaper;
  return layout({ header, workOrder, settings });
}
