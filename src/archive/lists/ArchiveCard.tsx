/*
 * Draws one archive row as a card with its title, status, partner, dates, total and note. It keeps
 * no state: selection and tick come in as props, and taps go out through the callbacks. The side
 * action leads to the files, apart from a tap on the card, which opens the document.
 */
import PaidIcon from '@mui/icons-material/CheckCircle';
import FilesIcon from '@mui/icons-material/InsertDriveFileOutlined';
import Checkbox from '@mui/material/Checkbox';
import { useUser } from '../../session/session.ts';
import { concat } from '../../text/strings.ts';
import { byKey } from '../../text/texts.ts';
import { ListItem } from '../../ui/rows/ListItem.tsx';
import { ListItemBodyText, ListItemHeader } from '../../ui/rows/textBlocks.tsx';
import { colors } from '../../ui/theme.ts';
import css from './ArchiveCard.module.css';
import { type ArchiveRow, rowFields, statusOf, titleOf } from './archiveRows.ts';

interface ArchiveCardProps {
  row: ArchiveRow;
  /**
   * The row whose document is open beside the list; independent of the tick in `checked`.
   */
  selected: boolean;
  /** Only while several are chosen. */
  checked?: boolean;
  onCheck: () => void;
  onClick: () => unknown;
  onFiles: () => unknown;
}

/** A document of the archive in a list. */
export function ArchiveCard({ row, selected, checked, onCheck, onClick, onFiles }: ArchiveCardProps) {
  const company = useUser()?.companySettings;
  const { document } = row;
  // These are absent when the row has no such figure, and the lines for them are left out. With
  // none of date, due and total, the separator goes too.
  const { date, due, total, paid } = rowFields(row);
  // A rejection marks the card as errored and moves the paid text from the icon's title to the end
  // of the header, after the status.
  const isRejected = document.acStatus === 'D';
  const label = titleOf(row, company);
  // The checkbox depends on `checked` being defined, not on its being true: false draws an empty
  // box, undefined draws none. The label also names the card and the checkbox for screen readers.
  return (
    <div className={css.row}>
      <ListItem
        data-testid={String(document.anQid)}
        onClick={onClick}
        selected={selected}
        errored={isRejected}
        header={
          // A tick beside a rejection would say that all is well.
          <ListItemHeader text={label} end={concat([statusOf(row), isRejected ? paid : undefined], ' · ')}>
            {paid && !isRejected && <PaidIcon fontSize="small" color="success" titleAccess={paid} />}
          </ListItemHeader>
        }
        body={
          <div className={css.figures}>
            <ListItemBodyText label={byKey('subject')} text={document.acSubject} />
            <ListItemBodyText label={byKey('document_title')} text={document.acTitle} />
            {(date || due || total) && (
              <>
                <i />
                {date && <ListItemBodyText {...date} />}
                {due && <ListItemBodyText {...due} />}
                {total && <ListItemBodyText {...total} textAlign="end" bold />}
              </>
            )}
          </div>
        }
        footer={document.acNote?.trim()}
        name={label}
        sideAction={{ label: byKey('documents'), icon: <FilesIcon />, color: colors.primaryColor, run: onFiles }}
      />
      {checked !== undefined && <Checkbox checked={checked} onChange={onCheck} slotProps={{ input: { 'aria-label': label } }} />}
    </div>
  );
}
