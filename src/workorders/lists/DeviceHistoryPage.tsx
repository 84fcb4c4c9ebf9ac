import PeriodIcon from '@mui/icons-material/CalendarMonthOutlined';
import QrCodeIcon from '@mui/icons-material/QrCode2';
import { useRef, useState } from 'react';
import { findByNumber } from '../../documents/findByNumber.ts';
import { choosePeriod, type PeriodValues } from '../../documents/lists/period.tsx';
import { serverRows } from '../../server/rows.ts';
import type { DocumentType } from '../../session/user.ts';
import { formatDate } from '../../text/format.ts';
import { byKey } from '../../text/texts.ts';
import { ActionButtons } from '../../ui/actions.tsx';
import type { SearchListController } from '../../ui/lists/SearchList.tsx';
import { SearchPage } from '../../ui/lists/SearchPage.tsx';
import { open, type PageTable } from '../../ui/navigation.tsx';
import { WorkOrderDeviceHistoryQuery } from '../lists.generated.ts';
import { askForSerialNumber, otherNumber } from './deviceHistory.tsx';
import { WorkOrderCard } from './WorkOrderCard.tsx';
import type { ListedWorkOrder } from './workOrderCard.ts';
import { daysBetween } from './workOrderFilters.ts';

declare module '../../ui/navigation.tsx' {
  interface PageTable {
    /** All work orders of these types in which a device with such a serial number was worked on. */
    deviceHistory: PageProps<{ types: readonly DocumentType[]; serial: string }>;
  }
}

const always: PeriodValues = { fromDate: undefined, toDate: undefined };

export default function DeviceHistoryPage({ types, serial: first }: PageTable['deviceHistory']) {
  const [serial, setSerial] = useState(first);
  const [period, setPeriod] = useState(always);
  const search = useRef<SearchListController<ListedWorkOrder>>(null);
  const docTypes = types.flatMap(({ type }) => type ?? []);
  const isLimited = !!period.fromDate || !!period.toDate;
  return (
    <SearchPage<ListedWorkOrder>
      ref={search}
      data-testid="device-history"
      title={byKey('device_history')}
      subtitle={serial}
      hint={byKey('search')}
      info={isLimited ? byKey('from_x_to_y', formatDate(period.fromDate) || '…', formatDate(period.toDate) || '…') : undefined}
      onClear={() => setPeriod(always)}
      rows={findByNumber(serverRows(WorkOrderDeviceHistoryQuery, { serial, other: otherNumber(serial), docTypes, ...daysBetween(period) }))}
      actions={
        <ActionButtons
          actions={[
            {
              id: 'enter_serial_number',
              icon: <QrCodeIcon />,
              run: async () => setSerial((await askForSerialNumber(types)) ?? serial),
              'data-testid': 'device-history-serial',
            },
            {
              id: 'period',
              icon: <PeriodIcon />,
              run: async () => setPeriod((await choosePeriod(period, new Date())) ?? period),
              'data-testid': 'device-history-period',
            },
          ]}
        />
      }
    >
      {(workOrder) => {
        const type = types.find(({ type }) => type === workOrder.acDocType) ?? types[0];
        return (
          <WorkOrderCard
            workOrder={workOrder}
            type={type}
            onClick={async () => {
              if (!type) return;
              await open('workOrder', { type, acKey: workOrder.acKey ?? undefined });
              await search.current?.refetch();
            }}
          />
        );
      }}
    </SearchPage>
  );
}
