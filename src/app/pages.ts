import type { ComponentType } from 'react';
import type { Customer, ErpUser, PostCode, Warehouse } from '../customers/customer.ts';
import type { CustomerPickerProps } from '../customers/pickers/CustomerPickerPage.tsx';
import type { ArticlePickerProps, PickedArticle } from '../documents/articlePicker/ArticlePickerPage.tsx';
import type { DraftBase } from '../documents/drafts/draft.ts';
import type { ItemSerials } from '../documents/drafts/draftItem.ts';
import type { DocumentItemInput, DocumentItemOutcome } from '../documents/editor/itemPage.ts';
import type { OpenDocument } from '../documents/editor/openDocument.ts';
import type { ListInput } from '../documents/lists/listing.ts';
import type { DraftRepairProps } from '../documents/unfinished/DraftRepairPage.tsx';
import type { DraftList } from '../documents/unfinished/drafts.ts';
import type { EInvoiceFiles } from '../einvoices/EInvoiceTabs.tsx';
import type { FlowGroup } from '../menu/flow/entries.ts';
import type { MenuGroup } from '../menu/grouped/groups.ts';
import type { FormPageProps } from '../pdf/forms/FormPage.tsx';
import type { FormValues } from '../pdf/forms/schema.ts';
import type { PdfPageProps, PdfSignatureResult } from '../pdf/viewer/PdfPage.tsx';
import type { OpenPicking } from '../picking/openPicking.ts';
import type { TicketOnScreenProps } from '../printing/TicketOnScreenPage.tsx';
import type { ScannedCode } from '../scanning/codes/symbologies.ts';
import type { SerialNumbersInput } from '../scanning/serialNumbers/serialEntry.ts';
import type {
  GetPantheonUsersQuery_tHeSetSubjContact,
  GetProblemSubmissionFilesQuery_savedFilesPaged_nodes,
  VaPalletsViewFragmentFragment,
} from '../server/types.generated.ts';
import LoginPage from '../session/signIn/LoginPage.tsx';
import type { DocumentType } from '../session/user.ts';
import type { Steps, Tree } from '../settings/tree.ts';
import type { CodebookRecord } from '../storage/codebookRecords.ts';
import type { CodebookKind } from '../storage/codebookRefresh.ts';
import type { TextKey } from '../text/texts.ts';
import type { MultilineTextEntryProps } from '../ui/fields/MultilineTextEntryPage.tsx';
import type { ImagePageProps } from '../ui/frames/ImagePage.tsx';

/** A page takes what it is opened with, and closes itself with its result. */
type PageProps<Input = object, Result = void> = Input & { close: (result?: Result) => void };

/** Every page by name: what it takes and what it answers. */
export interface PageTable {
  login: PageProps;
  home: PageProps<{ afterSignIn?: boolean }>;
  menuGroup: PageProps<MenuGroup>;
  flowGroup: PageProps<FlowGroup>;
  /** A document is entered; it belongs to the page, which closes it. */
  documentEditor: PageProps<{ document: OpenDocument }>;
  /** One of its lines. Answers what became of it. */
  documentItem: PageProps<DocumentItemInput, DocumentItemOutcome>;
  /** A document that stays on this device. */
  detachedDocument: PageProps<{ acId: string; type: DocumentType }>;
  /** Those of this type, to go on with. */
  drafts: PageProps<DraftList>;
  /** Why a finished document still waits for the server. */
  unsentDocument: PageProps<{ draft: DraftBase }>;
  /** A stored draft that can't be read, level by level. Answers its new text. */
  draftRepair: PageProps<DraftRepairProps, string>;
  /** Lists of documents answer a key when they were opened to choose one. */
  moveList: PageProps<ListInput, string>;
  orderList: PageProps<ListInput, string>;
  woexList: PageProps<ListInput, string>;
  /** An order is picked; it belongs to the page, which closes it. */
  picking: PageProps<{ picking: OpenPicking }>;
  /** Answers them when they make up the line's quantity. */
  serialNumbers: PageProps<SerialNumbersInput, ItemSerials>;
  /** What lies in a warehouse, given by its code. */
  stock: PageProps<{ type: DocumentType; warehouse: string }>;
  fixedAssets: PageProps<{ type: DocumentType }>;
  eInvoice: PageProps<EInvoiceFiles>;
  eInvoiceReport: PageProps;
  notAvailable: PageProps<{ title: TextKey }>;
  settings: PageProps;
  news: PageProps;
  accountEmail: PageProps;
  /** Administrators go on as somebody else. */
  mimicUser: PageProps;
  /** Shows `node` of the record `root`, to which `steps` lead. */
  localSettings: PageProps<{ root: Tree; node?: Tree; steps?: Steps }>;
  diagnostics: PageProps;
  cardTerminal: PageProps;
  paymentLinks: PageProps;
  signing: PageProps;
  backups: PageProps;
  offlineCodebooks: PageProps;
  /** What this device keeps of one of them. */
  codebook: PageProps<{ kind: CodebookKind }>;
  codebookRecord: PageProps<{ kind: CodebookKind; record: CodebookRecord }>;
  /** Answers the code that the user scanned. */
  camera: PageProps<object, ScannedCode>;
  customerPicker: PageProps<CustomerPickerProps, Customer>;
  warehousePicker: PageProps<object, Warehouse>;
  postCodePicker: PageProps<object, PostCode>;
  userPicker: PageProps<object, ErpUser>;
  /** All of them on one page. */
  userList: PageProps<object, GetPantheonUsersQuery_tHeSetSubjContact>;
  /** Pallets that the company has begun; `acRegion` is the customer's. */
  palletPicker: PageProps<{ acRegion?: string }, VaPalletsViewFragmentFragment>;
  articlePicker: PageProps<ArticlePickerProps, PickedArticle>;
  problemReportPicker: PageProps<object, GetProblemSubmissionFilesQuery_savedFilesPaged_nodes>;
  image: PageProps<ImagePageProps>;
  /** Answers the signed document. */
  pdf: PageProps<PdfPageProps, PdfSignatureResult>;
  form: PageProps<FormPageProps, FormValues>;
  ticketOnScreen: PageProps<TicketOnScreenProps>;
  multilineTextEntry: PageProps<MultilineTextEntryProps>;
}

export type PageName = keyof PageTable;
export type Pages = { [Name in PageName]: () => Promise<{ default: ComponentType<PageTable[Name]> }> };

/** A page's code is loaded when it is first opened. Only signing in, often the first thing and always possible, comes with the program. */
export const pages: Pages = {
  login: async () => ({ default: LoginPage }),
  home: () => import('./HomePage.tsx'),
  menuGroup: () => import('../menu/grouped/GroupPage.tsx'),
  flowGroup: () => import('../menu/flow/FlowGroupPage.tsx'),
  documentEditor: () => import('../documents/editor/EditorPage.tsx'),
  documentItem: () => import('../documents/editor/ItemPage.tsx'),
  detachedDocument: () => import('../documents/detached/DetachedDocumentPage.tsx'),
  drafts: () => import('../documents/unfinished/DraftsPage.tsx'),
  unsentDocument: () => import('../documents/unfinished/UnsentDocumentPage.tsx'),
  draftRepair: () => import('../documents/unfinished/DraftRepairPage.tsx'),
  moveList: () => import('../moves/MoveListPage.tsx'),
  orderList: () => import('../orders/OrderListPage.tsx'),
  woexList: () => import('../woex/WoexListPage.tsx'),
  picking: () => import('../picking/PickingPage.tsx'),
  serialNumbers: () => import('../scanning/serialNumbers/SerialNumbersPage.tsx'),
  stock: () => import('../stock/StockPage.tsx'),
  fixedAssets: () => import('../stock/FixedAssetsPage.tsx'),
  eInvoice: () => import('../einvoices/EInvoicePage.tsx'),
  eInvoiceReport: () => import('../einvoices/EInvoiceReportPage.tsx'),
  notAvailable: () => import('./NotAvailablePage.tsx'),
  settings: () => import('../settings/SettingsPage.tsx'),
  news: () => import('../settings/NewsPage.tsx'),
  accountEmail: () => import('../session/account/AccountEmailPage.tsx'),
  mimicUser: () => import('../session/acting/MimicUserPage.tsx'),
  localSettings: () => import('../settings/LocalSettingsPage.tsx'),
  diagnostics: () => import('../diagnostics/DiagnosticsPage.tsx'),
  cardTerminal: () => import('../diagnostics/CardTerminalPage.tsx'),
  paymentLinks: () => import('../diagnostics/PaymentLinksPage.tsx'),
  signing: () => import('../diagnostics/SigningPage.tsx'),
  backups: () => import('../storage/BackupsPage.tsx'),
  offlineCodebooks: () => import('../offline/CodebooksPage.tsx'),
  codebook: () => import('../offline/CodebookPage.tsx'),
  codebookRecord: () => import('../offline/CodebookRecordPage.tsx'),
  camera: () => import('../scanning/camera/CameraPage.tsx'),
  customerPicker: () => import('../customers/pickers/CustomerPickerPage.tsx'),
  warehousePicker: () => import('../customers/pickers/WarehousePickerPage.tsx'),
  postCodePicker: () => import('../customers/pickers/PostCodePickerPage.tsx'),
  userPicker: () => import('../customers/pickers/UserPickerPage.tsx'),
  userList: () => import('../customers/pickers/UserListPage.tsx'),
  palletPicker: () => import('../scanning/pallets/PalletPickerPage.tsx'),
  articlePicker: () => import('../documents/articlePicker/ArticlePickerPage.tsx'),
  problemReportPicker: () => import('../files/ProblemReportPickerPage.tsx'),
  image: () => import('../ui/frames/ImagePage.tsx'),
  pdf: () => import('../pdf/viewer/PdfPage.tsx'),
  form: () => import('../pdf/forms/FormPage.tsx'),
  ticketOnScreen: () => import('../printing/TicketOnScreenPage.tsx'),
  multilineTextEntry: () => import('../ui/fields/MultilineTextEntryPage.tsx'),
};
