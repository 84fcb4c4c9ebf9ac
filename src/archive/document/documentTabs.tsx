import FormIcon from '@mui/icons-material/DescriptionOutlined';
import FilesIcon from '@mui/icons-material/FolderOutlined';
import ItemsIcon from '@mui/icons-material/FormatListNumbered';
import OverviewIcon from '@mui/icons-material/VisibilityOutlined';
import type { ComponentType, ReactElement, ReactNode } from 'react';
import { type ArchiveDocument, isQueue } from '../../files/document/document.ts';
import type { DocumentType } from '../../session/user.ts';
import type { TextKey } from '../../text/texts.ts';
import { needsApproval } from '../approval/verdict.ts';
import { XmlItemsTab } from '../xmlItems/XmlItemsTab.tsx';
import { DocumentForm } from './DocumentForm.tsx';
import { FilesTab } from './FilesTab.tsx';
import { OverviewTab } from './OverviewTab.tsx';

export interface DocumentTabProps {
  document: ArchiveDocument;
  save: () => Promise<unknown>;
  close: () => void;
  /** The buttons of the page's bar, when it has none: the tab shows them with a way back. */
  bar?: ReactNode;
}

interface DocumentTab {
  id: 'overview' | 'document' | 'files' | 'items';
  label: TextKey;
  icon: ReactElement;
  when?: (type: DocumentType) => boolean;
  Body: ComponentType<DocumentTabProps>;
}

export const filesTab: DocumentTab = { id: 'files', label: 'files', icon: <FilesIcon />, Body: FilesTab };

/** The parts of a document, in their order. Where there is room, its form stands beside the others. */
export const documentTabs: readonly DocumentTab[] = [
  { id: 'overview', label: 'overview', icon: <OverviewIcon />, when: (type) => needsApproval(type) || isQueue(type), Body: OverviewTab },
  { id: 'document', label: 'document', icon: <FormIcon />, Body: DocumentForm },
  filesTab,
  { id: 'items', label: 'items', icon: <ItemsIcon />, when: ({ showDMSXMLItems }) => !!showDMSXMLItems, Body: XmlItemsTab },
];
