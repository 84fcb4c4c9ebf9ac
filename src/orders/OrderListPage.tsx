import { DocumentList } from '../documents/lists/DocumentList.tsx';
import type { ListInput } from '../documents/lists/listing.ts';
import type { PageTable } from '../ui/navigation.tsx';
import { orders } from './orders.ts';

declare module '../ui/navigation.tsx' {
  interface PageTable {
    orderList: PageProps<ListInput, string>;
  }
}

export default function OrderListPage(props: PageTable['orderList']) {
  return <DocumentList kind={orders} {...props} />;
}
