/*
 * Edits a single invoice line in local state and answers it to the page that opened it, together
 * with what shall happen next. The chosen service and the typed entries are held apart from the
 * line that was passed in. Choosing another service or typing days runs the entries through
 * withService or withDays, while the other fields change just their own entry. Only on submit are
 * service and entries merged into a copy of the line, and closing is how this page hands over its
 * result.
 */
import { useRef, useState } from 'react';
import type { BerthDraft, BerthLine } from '../../documents/drafts/berthDraft.ts';
import type { DocumentType } from '../../session/user.ts';
import { formatNumber } from '../../text/format.ts';
import { byKey, type TextKey } from '../../text/texts.ts';
import { BigMaterialButton, BigMaterialTextButton } from '../../ui/buttons.tsx';
import { confirm } from '../../ui/dialogs/messages.tsx';
import { Form } from '../../ui/fields/Form.tsx';
import { TextField } from '../../ui/fields/TextField.tsx';
import { PageFrame } from '../../ui/frames/PageFrame.tsx';
import { open, type PageTable } from '../../ui/navigation.tsx';
import { SpacedHorizontalText } from '../../ui/rows/textBlocks.tsx';
import { hasDays, lineEntries, withDays, withEntries, withService } from '../enteredLine.ts';
import { feeText } from '../fee.ts';

declare module '../../ui/navigation.tsx' {
  interface PageTable {
    /** A line of a berth invoice; "more": the clerk wants to add another one. */
    berthLine: PageProps<BerthLineProps, { line: BerthLine; next: 'save' | 'more' | 'delete' }>;
  }
}

interface BerthLineProps {
  type: DocumentType;
  /** A new one has no number yet. */
  line: BerthLine;
  /**
   * Only the parts of the draft that this page and its calculations use: the location selects the
   * price list, and the boat's length is shown beside the days.
   */
  invoice: Pick<BerthDraft, 'customer' | 'boatLength' | 'location'>;
}

/**
 * Each row joins an entry's name, its label and the flag of the document type that hides its
 * field: with adminIgnoreRebate2 set, the second rebate is not shown. The literal types let
 * entries[name] and type[hidden] be checked, and satisfies rejects a misspelt name in any column.
 */
const rebates = [
  ['rebate1', 'rebate_1', 'adminIgnoreRebate1'],
  ['rebate2', 'rebate_2', 'adminIgnoreRebate2'],
  ['rebate3', 'rebate_3', 'adminIgnoreRebate3'],
] as const satisfies readonly [keyof ReturnType<typeof lineEntries>, TextKey, keyof DocumentType][];

/** The page on which a line of a berth invoice is entered: days, quantity and rebates. */
export default function BerthLinePage({ type, line, invoice, close }: PageTable['berthLine']) {
  const [service, setService] = useState(line.service);
  // Computed once from the line as it was passed in. On submit the same call is made again, to
  // give withEntries the starting entries beside the edited ones.
  const [entries, setEntries] = useState(() => lineEntries(line, invoice, type));
  const form = useRef<HTMLFormElement>(null);
  // A ref, because the submit handler runs right after it is set, before a state change could have
  // been rendered; it would still read the former choice.
  const next = useRef<'save' | 'more'>('save');
  // Merges into the latest entries and not into those of this render, so two changes in quick
  // succession do not undo each other.
  const change = (changes: Partial<typeof entries>) => setEntries((before) => ({ ...before, ...changes }));
  const { boatLength } = invoice;
  const fee = feeText(service);

  const chooseService = async () => {
    const chosen = await open('berthPrices', { location: invoice.location?.acSubject ?? '' });
    // The price list was left without a choice: service and entries stay as they were.
    if (!chosen) return;
    setService(chosen);
    // Here "service" is still the former one, since setService only takes effect with the next
    // render. The entries are thus converted from the old service to the chosen one.
    setEntries((before) => withService(before, service, chosen));
  };
  // Goes through withDays and not through change, as it needs the invoice and answers a full set
  // of entries, not just the days.
  const changeDays = (days: string) => setEntries((before) => withDays(before, days, invoice));
  // The wish has to be stored before the form is submitted. requestSubmit fires the submit event,
  // on which the handler that closes the page depends; plain submit() would skip it.
  const submit = (wanted: 'save' | 'more') => {
    next.current = wanted;
    form.current?.requestSubmit();
  };
  // Answers the line as it was passed in, without the edits, and leaves the deleting to the page
  // that opened this one. Without confirmation the page stays open.
  const remove = async () => {
    if (await confirm(byKey('delete_item_confirm'), { destructive: true })) close({ line, next: 'delete' });
  };
  // The number tells new from existing: a line numbered 3 is titled as edited and can be deleted,
  // one without a number or with 0 is titled as added and has no delete button.
  return (
    <PageFrame
      data-testid="berth-line-page"
      title={byKey(line.number ? 'editing_article' : 'adding_article')}
      bottom={
        <>
          {line.number > 0 && <BigMaterialButton text={byKey('delete')} color="error" onClick={remove} />}
          <BigMaterialButton text={byKey('save_and_new')} color="inherit" onClick={() => submit('more')} />
          <BigMaterialButton text={byKey('save')} data-testid="save-button" onClick={() => submit('save')} />
        </>
      }
    >
      <Form
        dense
        ref={form}
        onInput={(fields) => fields.checkValidity()}
        onSubmit={() => close({ line: withEntries({ ...line, service }, entries, lineEntries(line, invoice, type)), next: next.current })}
      >
        <BigMaterialTextButton overline={byKey('article')} text={service?.acName} data-testid="berth-service" onClick={chooseService} />
        {hasDays(service) && (
          <>
            <SpacedHorizontalText label={byKey('boat_length')} value={formatNumber(boatLength ?? 0, { suffix: 'm' })} />
            <TextField
              label={byKey('number_of_days')}
              value={entries.days}
              rules={{ number: 'whole', positive: true }}
              autoFocus
              clearable
              onChange={changeDays}
              data-testid="days-field"
            />
          </>
        )}
        <TextField
          label={byKey('quantity')}
          value={entries.quantity}
          rules={{ required: true, number: 'decimal', positive: true }}
          autoFocus={!hasDays(service)}
          clearable
          onChange={(quantity) => change({ quantity })}
          data-testid="quantity-field"
        />
        <SpacedHorizontalText label={byKey('price')} value={formatNumber(service?.anRtprice ?? 0)} />
        {fee && <SpacedHorizontalText label={fee.label} value={fee.value} />}
        {rebates.map(
          ([name, label, hidden]) =>
            !type[hidden] && (
              <TextField
                key={name}
                label={byKey(label)}
                value={entries[name]}
                rules={{ number: 'decimal', positive: true, max: 100 }}
                clearable
                end="%"
                onChange={(rebate) => change({ [name]: rebate })}
                data-testid={`${name}-field`}
              />
            ),
        )}
        <TextField
          label={byKey('note')}
          value={entries.note}
          rules={{ max: 4000 }}
          minLines={3}
          maxLines={30}
          onChange={(note) => change({ note })}
          data-testid="note-field"
        />
      </Form>
    </PageFrame>
  );
}
