/*
 * Builds the list of pages that can be opened from a document, with a condition for each. Nothing
 * is opened or filtered here: the entries are returned even when their condition is false, and the
 * caller passes them through offered() before showing them.
 */
import HistoryIcon from '@mui/icons-material/History';
import DocumentsIcon from '@mui/icons-material/LibraryBooksOutlined';
import LogIcon from '@mui/icons-material/ListAlt';
import { openPartyHistory } from '../../documents/lists/openList.ts';
import type { ArchiveDocument, DocumentState } from '../../files/document/document.ts';
import { byKey } from '../../text/texts.ts';
import type { Action } from '../../ui/actions.tsx';
import { open } from '../../ui/navigation.tsx';

/** The pages that can be opened from a document: its partner's other documents and invoices, and its log. */
export function documentActions(
  { type }: Pick<ArchiveDocument, 'type'>,
  { known }: Pick<DocumentState, 'known'>,
  about?: string,
): Action[] {
  // Trimmed, so a partner of blanks counts as none and switches off both partner actions below.
  const partner = known?.document?.acSubject?.trim();
  const docType = type.subjectDocumentListDocumentType?.trim();
  return [
    {
      id: 'documents_of_partner',
      icon: <DocumentsIcon />,
      'data-testid': 'tmn-subject-documents-button',
      when: !!partner,
      // The document itself is excepted from its partner's list. The '' fallback satisfies the
      // type; `when` already asks for a partner.
      run: () => open('archiveList', { types: [type], partner: { acSubject: partner ?? '', except: known?.document?.anQid } }),
    },
    {
      id: 'supplier_invoice_history',
      icon: <HistoryIcon />,
      'data-testid': 'tmn-supplier-invoice-history-button',
      when: !!partner && !!docType,
      // Needs both the partner and a document type to look up, since the history is asked for by
      // the two together.
      run: () => openPartyHistory(type, { docType: docType ?? '', code: partner ?? '', title: byKey('supplier_invoice_history') }),
    },
    // Users who create documents know what they have done.
    {
      id: 'changes_list',
      icon: <LogIcon />,
      when: !!known?.document && !type.create,
      // `about` is handed on as it came, for the log page to show as its subtitle.
      run: () => open('documentLog', { anQid: known?.document?.anQid ?? 0, about }),
    },
  ];
}
