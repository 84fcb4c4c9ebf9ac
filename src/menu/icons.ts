import AnalysisIcon from '@mui/icons-material/BarChart';
import TasksIcon from '@mui/icons-material/Checklist';
import OfflineIcon from '@mui/icons-material/CloudOff';
import FilesIcon from '@mui/icons-material/Description';
import FixedAssetsIcon from '@mui/icons-material/Devices';
import InventoryIcon from '@mui/icons-material/FactCheck';
import ProductionIcon from '@mui/icons-material/Factory';
import DraftsIcon from '@mui/icons-material/FolderOpen';
import ListIcon from '@mui/icons-material/FormatListBulleted';
import WorkOrderIcon from '@mui/icons-material/Handyman';
import HistoryIcon from '@mui/icons-material/History';
import DeliveryNoteIcon from '@mui/icons-material/LocalShipping';
import ReceiptsIcon from '@mui/icons-material/MoveToInbox';
import CustomersIcon from '@mui/icons-material/People';
import DailyIncomeIcon from '@mui/icons-material/PointOfSale';
import PriceChangeIcon from '@mui/icons-material/PriceChange';
import FiscalCodeIcon from '@mui/icons-material/QrCode2';
import PickingIcon from '@mui/icons-material/QrCodeScanner';
import InvoiceIcon from '@mui/icons-material/ReceiptLong';
import OrderIcon from '@mui/icons-material/ShoppingCart';
import TransfersIcon from '@mui/icons-material/SyncAlt';
import WarehouseIcon from '@mui/icons-material/Warehouse';
import type SvgIcon from '@mui/material/SvgIcon';
import type { Feature, Group } from './kinds.ts';

type Icon = typeof SvgIcon;

export const groupIcons: Record<Group, Icon> = {
  Invoice: InvoiceIcon,
  DeliveryNote: DeliveryNoteIcon,
  Order: OrderIcon,
  WorkOrder: WorkOrderIcon,
  Picking: PickingIcon,
  Analysis: AnalysisIcon,
  FixedAssets: FixedAssetsIcon,
  Inventory: InventoryIcon,
  WarehouseReceipts: ReceiptsIcon,
  WorkflowTasks: TasksIcon,
  DetachedOfflineDocuments: OfflineIcon,
  PriceChange: PriceChangeIcon,
  FIS: FiscalCodeIcon,
  DMSDocuments: FilesIcon,
  Transfers: TransfersIcon,
  Production: ProductionIcon,
};

export const featureIcons: Record<Feature, Icon> = {
  Warehouse: WarehouseIcon,
  List: ListIcon,
  UnfinishedDocuments: DraftsIcon,
  Subjects: CustomersIcon,
  BaseWorkOrderDeviceHistory: HistoryIcon,
  DailyIncome: DailyIncomeIcon,
};
