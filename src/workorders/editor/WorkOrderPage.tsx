import HeaderIcon from '@mui/icons-material/AssignmentOutlined';
import ServiceIcon from '@mui/icons-material/HomeRepairServiceOutlined';
import ImagesIcon from '@mui/icons-material/ImageOutlined';
import MaterialIcon from '@mui/icons-material/Inventory2Outlined';
import MenuIcon from '@mui/icons-material/MoreVert';
import ReceptionIcon from '@mui/icons-material/MoveToInbox';
import ReclamationsIcon from '@mui/icons-material/Outbox';
import SpecificationIcon from '@mui/icons-material/TimerOutlined';
import LinearProgress from '@mui/material/LinearProgress';
import Tab from '@mui/material/Tab';
import Tabs from '@mui/material/Tabs';
import { type ReactElement, useEffect, useState } from 'react';
import { followPosition } from '../../device/place/position.ts';
import { failureText } from '../../server/failure.ts';
import { useUser } from '../../session/session.ts';
import { asReadableKey } from '../../text/documentKey.ts';
import { byKey, type TextKey } from '../../text/texts.ts';
import { ActionButtons, showActions } from '../../ui/actions.tsx';
import { ErrorBox } from '../../ui/frames/ErrorBox.tsx';
import { PageFrame } from '../../ui/frames/PageFrame.tsx';
import type { PageTable } from '../../ui/navigation.tsx';
import { stayingHere, useBackGuard } from '../../ui/navigation.tsx';
import { HeaderButtons, HeaderTab } from '../header/HeaderTab.tsx';
import { LinesTab } from '../lines/LinesTab.tsx';
import { lineKinds } from '../lines/lineKinds.ts';
import { offerUnsavedEntries } from '../lines/unsavedEntries.tsx';
import { keepLooking, loadFirst, WorkOrderGone } from './exchange.ts';
import { mayDropHeader, menuOf } from './menu.ts';
import { type OpenWorkOrder, openWorkOrder, useWorkOrder, type WorkOrderOpening } from './openWorkOrder.ts';
import css from './WorkOrderPage.module.css';
import { stageOf, tabsOf, type WorkOrderTab } from './workOrder.ts';

declare module '../../ui/navigation.tsx' {
  interface PageTable {
    /** A new one, with nothing but its type; one that the server has, by its key; or one that is open already. */
    workOrder: PageProps<Omit<WorkOrderOpening, 'stored'> & { workOrder?: OpenWorkOrder }>;
  }
}

const tabLooks: Record<WorkOrderTab, { label: TextKey; icon: ReactElement }> = {
  header: { label: 'document_header', icon: <HeaderIcon /> },
  reception: { label: 'reception_singular', icon: <ReceptionIcon /> },
  specification: { label: 'works', icon: <SpecificationIcon /> },
  service: { label: 'services', icon: <ServiceIcon /> },
  material: { label: 'materials', icon: <MaterialIcon /> },
  reclamations: { label: 'reclamations', icon: <ReclamationsIcon /> },
  images: { label: 'images', icon: <ImagesIcon /> },
};

/** A work order, from its beginning to its end. */
export default function WorkOrderPage({ workOrder: opened, close, ...opening }: PageTable['workOrder']) {
  const { type } = opening;
  const [workOrder] = useState(() => opened ?? openWorkOrder(opening));
  const company = useUser()?.companySettings;
  const stage = useWorkOrder(workOrder, stageOf);
  const acKey = useWorkOrder(workOrder, (state) => state.acKey);
  const [tab, setTab] = useState<WorkOrderTab>('header');
  useBackGuard(() => mayLeave(workOrder));
  useEffect(() => () => void workOrder.close(), [workOrder]);
  useEffect(followPosition, []);
  const mayBeOld = useWorkOrder(workOrder, (state) => !!state.mayBeOld);
  useEffect(() => (mayBeOld ? keepLooking(workOrder) : undefined), [workOrder, mayBeOld]);

  const isLoaded = stage === 'started' || stage === 'ended';
  const kind = tab === 'header' ? undefined : lineKinds[tab];
  return (
    <PageFrame
      wide
      data-testid="work-order-page"
      title={byKey(stage === 'new' ? 'newWorkOrder' : 'work_order_title', type.type)}
      subtitle={acKey && asReadableKey(acKey, company)}
      actions={
        isLoaded && (
          <ActionButtons
            actions={[
              {
                id: 'work_order_menu',
                icon: <MenuIcon />,
                'data-testid': 'work-order-menu',
                run: () => showActions(byKey('work_order_menu'), menuOf(workOrder, close)),
              },
            ]}
          />
        )
      }
      strip={
        isLoaded && (
          <Tabs
            className={css.tabs}
            value={tab}
            variant="scrollable"
            scrollButtons="auto"
            allowScrollButtonsMobile
            onChange={(_, chosen) => setTab(chosen)}
          >
            {tabsOf(type).map((id) => (
              <Tab key={id} value={id} label={byKey(tabLooks[id].label)} icon={tabLooks[id].icon} data-testid={`${id}-tab`} />
            ))}
          </Tabs>
        )
      }
      bottom={(stage === 'new' || stage === 'started') && !kind && <HeaderButtons workOrder={workOrder} close={close} />}
    >
      {stage === 'opening' && <Opening workOrder={workOrder} close={close} />}
      {stage !== 'opening' && !kind && <HeaderTab workOrder={workOrder} />}
      {isLoaded && kind && tab !== 'header' && <LinesTab key={tab} workOrder={workOrder} tab={tab} kind={kind} />}
    </PageFrame>
  );
}

function Opening({ workOrder, close }: { workOrder: OpenWorkOrder; close: () => void }) {
  const [failure, setFailure] = useState<unknown>();
  const [tries, setTries] = useState(1);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each try loads it once.
  useEffect(() => {
    setFailure(undefined);
    const isHere = stayingHere();
    const offer = async () => isHere() && offerUnsavedEntries(workOrder, close);
    loadFirst(workOrder).then(offer, (failure) => {
      setFailure(failure);
      if (failure instanceof WorkOrderGone) return offer();
    });
  }, [workOrder, tries]);
  if (failure) return <ErrorBox text={failureText(failure)} onRetry={() => setTries(tries + 1)} />;
  return <LinearProgress aria-label={byKey('loading')} />;
}

/** A work order that isn't started is kept as it is. Of any other, only the header can be unsaved. */
const mayLeave = async (workOrder: OpenWorkOrder) => !workOrder.now().settling && mayDropHeader(workOrder);
