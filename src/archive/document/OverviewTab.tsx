/*
 * Shows who last wrote in a document's log and what, above a preview of the main file and the
 * buttons for a verdict. All of it is read from the document's state, the log from the part that
 * came from the server, so without that part the log entry is left out and the preview can still
 * appear. If the page has no bar of its own, its buttons and a way back are placed in the header
 * of the log entry.
 */
import BackIcon from '@mui/icons-material/ArrowBack';
import IconButton from '@mui/material/IconButton';
import { useDocument } from '../../files/document/document.ts';
import { extensionOf, mainFile } from '../../files/document/documentFiles.ts';
import { withoutNulls } from '../../server/withoutNulls.ts';
import { useUser } from '../../session/session.ts';
import { formatDateTime } from '../../text/format.ts';
import { concat } from '../../text/strings.ts';
import { byKey } from '../../text/texts.ts';
import { PaneHint } from '../../ui/frames/PaneHint.tsx';
import { goBack } from '../../ui/layers.ts';
import { ListItem } from '../../ui/rows/ListItem.tsx';
import { ListItemHeader } from '../../ui/rows/textBlocks.tsx';
import { VerdictButtons } from '../approval/VerdictButtons.tsx';
import { nameOfDocument } from '../documentNames.ts';
import { FilePreview } from '../previews/FilePreview.tsx';
import type { DocumentTabProps } from './documentTabs.tsx';
import css from './OverviewTab.module.css';

/** The newest entry of a document's log, and its main file. */
export function OverviewTab({ document, close, bar }: DocumentTabProps) {
  const main = useDocument(document, ({ files }) => mainFile(files));
  // The first file with the extension pdf goes to the preview along with the main file; the two
  // can be the same.
  const pdf = useDocument(document, ({ files }) => files.find(({ name }) => extensionOf(name) === 'pdf'));
  const company = useUser()?.companySettings;
  // Stands in for the writer when the log entry has neither first name nor surname.
  const name = useDocument(document, (state) => nameOfDocument(state, company));
  const server = useDocument(document, ({ known }) => known?.document);
  // Times are compared as text, the later one first: "2024-05-02T08:00" comes before
  // "2024-05-01T17:00". An entry without a time counts as '' and goes to the end. toSorted makes a
  // new array, so the log in the document's state keeps its order. An empty or absent log gives
  // undefined, and the block above the preview is left out.
  const last = withoutNulls(server?.tMnDocumentChatLogs).toSorted((a, b) => (b.adTimeIns ?? '').localeCompare(a.adTimeIns ?? ''))[0];
  // The preview is keyed by the file's id, so another main file gets a fresh preview instead of
  // inheriting the state of the one before.
  return (
    <>
      {last && (
        <div className={css.last}>
          <ListItem
            errored={server?.acStatus === 'D'}
            header={
              <div className={css.who}>
                {bar && (
                  <IconButton color="inherit" aria-label={byKey('back')} onClick={goBack}>
                    <BackIcon />
                  </IconButton>
                )}
                <ListItemHeader
                  text={concat([last.anUser?.acName, last.anUser?.acSurname]) ?? name}
                  end={formatDateTime(last.adTimeIns) || '-'}
                />
                {bar}
              </div>
            }
            body={last.acMessage}
          />
        </div>
      )}
      <div className={css.preview}>
        {main ? <FilePreview key={main.id} file={main} pdf={pdf} /> : <PaneHint text={byKey('no_overview_available_for_this_document')} />}
      </div>
      <VerdictButtons document={document} close={close} />
    </>
  );
}
