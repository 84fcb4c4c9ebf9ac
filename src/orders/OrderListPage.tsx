import type { PageTable } from '../app/pages.ts';
import { DocumentList } from '../documents/lists/DocumentList.tsx';
import { orders } from './orders.ts';

export default function OrderListPage(props: PageTable['orderList']) {
  return <DocumentList kind={orders} {...props} />;
}
