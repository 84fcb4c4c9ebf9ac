import { fiscalDay } from '../../../fiscal/fiscalTime.ts';
import { readDateTime, writeDay } from '../../../text/dates.ts';
import { formatTime } from '../../../text/format.ts';
import { byKey } from '../../../text/texts.ts';
import { DateField } from '../../../ui/fields/DateField.tsx';
import { TextField } from '../../../ui/fields/TextField.tsx';
import { TimeField } from '../../../ui/fields/TimeField.tsx';
import { isHiddenElement } from '../../documentTypes.ts';
import { withAdDate, withAdDateDue, withDayOfIssue } from '../../drafts/draftHeader.ts';
import { useDraft } from '../openDocument.ts';
import css from './HeaderTab.module.css';
import type { HeaderProps } from './header.ts';

const day = (date: string | undefined) => date?.slice(0, 10) ?? '';
const today = () => writeDay(fiscalDay(new Date()));

/** The day on which the stock was counted. */
export function InventoryDateField({ document }: HeaderProps) {
  const date = useDraft(document, (draft) => day(draft.date) || today());
  const enter = (chosen: string) => chosen && document.change({ date: `${chosen}T00:00:00.000` });
  return <DateField label={byKey('date')} value={date} onChange={enter} data-testid="date" />;
}

export function DocumentDateField({ document }: HeaderProps) {
  const date = useDraft(document, (draft) => day(withDayOfIssue(draft, document.type, new Date()).adDate) || today());
  const enter = (chosen: string) =>
    chosen && document.change((draft) => ({ ...withAdDate(draft, readDateTime(`${chosen}T00:00:00`)), isDayEntered: true }));
  return <DateField label={byKey('adDatePantheon')} value={date} onChange={enter} data-testid="ad-date" />;
}

export function DueDateField({ document }: HeaderProps) {
  const date = useDraft(document, (draft) => {
    const { adDateDue, adDate } = withDayOfIssue(draft, document.type, new Date());
    return day(adDateDue ?? adDate) || today();
  });
  const enter = (chosen: string) => chosen && document.change((draft) => withAdDateDue(draft, readDateTime(`${chosen}T00:00:00`)));
  return <DateField label={byKey('due_date')} value={date} onChange={enter} data-testid="ad-date-due" />;
}

/** Number and date of another document that this one refers to. */
export function LinkedDocument({ document, which }: HeaderProps & { which: 1 | 2 }) {
  const { type } = document;
  const [numberField, dateField] = [`acDoc${which}`, `adDateDoc${which}`] as const;
  const number = useDraft(document, (draft) => draft[numberField] ?? '');
  const date = useDraft(document, (draft) => draft[dateField]);
  const name = type[`acLinkDocName${which}`]?.trim().replace(/:$/, '');
  const dateLabel = type[`adDateDoc${which}PDFLabel`]?.trim();
  const showsNumber = type[`showAcDoc${which}`];
  const prefix = which === 1 ? 'document' : 'document2';
  if (isHiddenElement(`${prefix}-${showsNumber ? 'number' : 'date'}`, type.hideDocumentElements)) return null;

  const label = dateLabel || (name && !showsNumber ? `${byKey('date')} (${name})` : byKey('date'));
  return (
    <div className={css.linked} data-testid={`${prefix}-${showsNumber ? 'number' : 'date'}`}>
      {showsNumber && (
        <TextField label={name || byKey(numberField)} value={number} onChange={(text) => document.change({ [numberField]: text })} />
      )}
      {type[`showAdDateDoc${which}`] &&
        (type[`adDateDoc${which}EntryIsTimeOnly`] ? (
          <TimeField
            label={label}
            value={formatTime(date)}
            onChange={(time) => document.change({ [dateField]: time ? `${today()}T${time}:00.000` : undefined })}
          />
        ) : (
          <DateField
            label={label}
            value={day(date)}
            onChange={(chosen) => document.change({ [dateField]: chosen ? `${chosen}T00:00:00.000` : undefined })}
          />
        ))}
    </div>
  );
}
