import { hasEnded } from '../../orders/hasEnded.ts';
import { reportError } from '../../reports/reports.ts';
import { customersPatience } from '../../server/silence.ts';
import { byKey } from '../../text/texts.ts';
import { showInfo } from '../../ui/dialogs/messages.tsx';
import { functionalityGroup } from '../functionalities.ts';
import { readableKey } from '../readableKey.ts';
import type { OpenDocument } from './openDocument.ts';
import { orderSource } from './opening/sources.ts';

/**
 * An order that takes another one back, or changes it, leaves that one as it is: the server doesn't know that they belong together. Whoever has
 * concluded it reads so, before the warehouse delivers both.
 */
export async function tellOpenOrders({ type, now }: Pick<OpenDocument, 'type' | 'now'>): Promise<void> {
  const { negateValues, isSecond, sources = [] } = now();
  if (functionalityGroup(type) !== 'Order' || !(negateValues || isSecond)) return;
  const acKeys = sources.flatMap(({ kind, acKey }) => (kind === 'Order' ? acKey : []));
  const orders = acKeys.length ? await orderSource.headers({ acKeys }, customersPatience).catch(reportError) : [];
  const open = orders?.filter((order) => !hasEnded(order)).map(({ acKey }) => readableKey(acKey));
  if (open?.length) await showInfo(byKey('order_x_is_still_open', open.join(', ')));
}
