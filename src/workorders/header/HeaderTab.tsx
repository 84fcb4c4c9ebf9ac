import Badge from '@mui/material/Badge';
import { useState } from 'react';
import { nameWithCode } from '../../documents/lists/parts.ts';
import { loaded } from '../../server/loaded.ts';
import type { DocumentType } from '../../session/user.ts';
import { formatDateTime, formatNumber } from '../../text/format.ts';
import { truthy } from '../../text/strings.ts';
import { byKey } from '../../text/texts.ts';
import { BigMaterialButton } from '../../ui/buttons.tsx';
import { copyToClipboard } from '../../ui/clipboard.ts';
import { Form } from '../../ui/fields/Form.tsx';
import { open } from '../../ui/navigation.tsx';
import { SettingsSwitch } from '../../ui/rows/settings.tsx';
import { SpacedHorizontalText } from '../../ui/rows/textBlocks.tsx';
import { endWorkOrder } from '../editor/ending.ts';
import { reload } from '../editor/exchange.ts';
import { type OpenWorkOrder, useWorkOrder } from '../editor/openWorkOrder.ts';
import { printsSpecification, setPrintsSpecification } from '../editor/printedParts.ts';
import { saveHeader } from '../editor/saving.ts';
import { startWorkOrder } from '../editor/starting.ts';
import { stageOf, tabsOf, type WorkOrderHeader } from '../editor/workOrder.ts';
import { ContactField, DatedField, EntryField, enterHeader, useIsLocked } from './EntryFields.tsx';
import { fieldLabels, headerFields } from './fields.ts';
import css from './HeaderTab.module.css';
import { hasUnsavedHeader, headerEntries, mileageProblem } from './header.ts';
import { PartyButtons } from './PartyButtons.tsx';
import { areSameWorkers, hasEnteredWork } from './workers.ts';

/** Everything about a work order but its lines. Once it has ended, it is only read. */
export function HeaderTab({ workOrder }: { workOrder: OpenWorkOrder }) {
  const stage = useWorkOrder(workOrder, stageOf);
  const header = useWorkOrder(workOrder, (state) => state.loadedWorkOrder?.workMove);
  return (
    <div className={css.header}>
      {/* Enter in a field leads to what is wrong; it never starts or ends anything. */}
      <Form dense ref={workOrder.fields} onInput={(fields) => fields.checkValidity()}>
        {stage === 'new' && <PartyButtons workOrder={workOrder} />}
        {header && <Summary workOrder={workOrder} header={header} isEnded={stage === 'ended'} />}
        {stage !== 'ended' && <Entries workOrder={workOrder} />}
        {header && <Total workOrder={workOrder} header={header} isEnded={stage === 'ended'} />}
        {stage !== 'ended' && <PrintSpecification workOrder={workOrder} />}
      </Form>
    </div>
  );
}

interface PartProps {
  workOrder: OpenWorkOrder;
  header: WorkOrderHeader;
  isEnded: boolean;
}

type Rows = readonly (readonly [label: string, text: string | null | undefined | false, name?: string | null])[];

/** The part that can't be changed: the parties, and once the work order has ended, all the rest. */
function Summary({ workOrder: { type }, header, isEnded }: PartProps) {
  const { acFieldSA, acPrsn3, acIssuer, acDept } = header;
  const parties: Rows = [
    [byKey('bearer'), acFieldSA, header.bearerName],
    [byKey('recipient'), acPrsn3, header.receiverName],
    [byKey('customer'), acIssuer?.trim() !== acPrsn3?.trim() && acIssuer, header.customerName],
    [byKey('department'), type.functionality !== 'BASE_WORK_ORDERS' && acDept],
  ];
  const rest: Rows = [
    [byKey('beginning'), formatDateTime(header.adTimeIns)],
    [byKey('end'), formatDateTime(header.adFieldDA)],
    ...typedRows(type, header),
  ];
  const rows = (isEnded ? [...parties, ...rest] : parties).filter(([, text]) => truthy(text));
  return (
    <div>
      {rows.map(([label, text, name], index) => {
        const value = text ? text.trim() : '';
        return <SpacedHorizontalText key={index} label={label} value={nameWithCode(name, value)} copyable={value} />;
      })}
      {isEnded && truthy(header.acNote) && <p className={css.note}>{header.acNote}</p>}
    </div>
  );
}

/** The fields that were typed, but for the note: it stands below them in full width. */
function typedRows(type: DocumentType, header: WorkOrderHeader): Rows {
  const { note, ...labels } = fieldLabels;
  return Object.entries(labels).map(([name, labelOf]) => {
    const saved = header[headerFields[name as keyof typeof labels].header];
    const label = labelOf(type);
    return [label ?? '', !!label && (typeof saved === 'number' ? kilometres(saved) : saved)];
  });
}

const kilometres = (value: number) => !!value && formatNumber(value, { decimalDigits: 0, suffix: 'km' });

/** The fields to fill in. Each is drawn again only for its own text. */
function Entries({ workOrder }: { workOrder: OpenWorkOrder }) {
  const { type } = workOrder;
  const start = useWorkOrder(workOrder, (state) => headerEntries(state).startingMileage);
  return (
    <>
      <ContactField workOrder={workOrder} name="contact" email="acContactPrsnEmail" />
      <ContactField workOrder={workOrder} name="signatory" email="acContactPrsn3Email" />
      <DatedField workOrder={workOrder} name="acDoc1" date="adDateDoc1" />
      <DatedField workOrder={workOrder} name="acDoc2" date="adDateDoc2" />
      <div className={css.pair}>
        <EntryField workOrder={workOrder} name="startingMileage" rules={mileageProblem} decimals={0} inputMode="numeric" />
        <EntryField
          workOrder={workOrder}
          name="endingMileage"
          rules={(text) => mileageProblem(text, start)}
          decimals={0}
          inputMode="numeric"
        />
      </div>
      {/* It has no day of its own. */}
      <DatedField workOrder={workOrder} name="acFieldSF" date="adDateDoc2" rules={{ max: 255 }} />
      <EntryField workOrder={workOrder} name="note" rules={{ max: 255 }} minLines={5} maxLines={20} />
      {type.showWOWorkersEntry && <Workers workOrder={workOrder} />}
    </>
  );
}

function Workers({ workOrder }: { workOrder: OpenWorkOrder }) {
  const count = useWorkOrder(workOrder, (state) => headerEntries(state).otherAcWorkers.length);
  const isLocked = useIsLocked(workOrder);
  const choose = async () => {
    const workers = headerEntries(workOrder.now()).otherAcWorkers;
    const refusal = (worker: string) =>
      hasEnteredWork(workOrder.now().loadedWorkOrder, worker) ? byKey('worker_has_entered_specifications') : undefined;
    const chosen = await open('workersPicker', { type: workOrder.type, workers, refusal });
    if (!chosen || areSameWorkers(chosen, workers)) return;
    enterHeader(workOrder, { otherAcWorkers: chosen });
    if (stageOf(workOrder.now()) === 'started') await saveHeader(workOrder);
  };
  return (
    <Badge badgeContent={count} color="primary" className={css.workers}>
      <BigMaterialButton fullWidth text={byKey('other_workers')} color="inherit" onClick={isLocked ? undefined : choose} />
    </Badge>
  );
}

/** The total, reckoned by the server. It is copied too: the user takes it along to another app. */
function Total({ workOrder, header, isEnded }: PartProps) {
  const [total, setTotal] = useState<number>();
  const amount = (value: number) => formatNumber(value, { suffix: header.acCurrency || 'EUR' });
  if (isEnded) {
    return header.workOrderTotal !== null && <SpacedHorizontalText label={byKey('total')} value={amount(header.workOrderTotal)} copyable />;
  }
  const find = async () => {
    if (hasUnsavedHeader(workOrder.now()) && !(await saveHeader(workOrder))) return;
    const present = await loaded(() => reload(workOrder));
    if (!present) return;
    const found = present.workOrderTotal ?? 0;
    setTotal(found);
    await copyToClipboard(formatNumber(found), byKey('total_copied_to_clipboard'));
  };
  const text = total === undefined ? byKey('reckon_total') : `${byKey('total')} ${amount(total)}`;
  return <BigMaterialButton fullWidth text={text} color="inherit" data-testid="total-button" onClick={find} />;
}

function PrintSpecification({ workOrder: { type } }: { workOrder: OpenWorkOrder }) {
  const [prints, setPrints] = useState(() => printsSpecification(type));
  if (!tabsOf(type).includes('specification')) return null;
  const change = (value: boolean) => {
    setPrintsSpecification(type, value);
    setPrints(value);
  };
  return <SettingsSwitch title={byKey('print_specification_on_pdf')} value={prints} onChange={change} />;
}

/** The next steps of the work order. */
export function HeaderButtons({ workOrder, close }: { workOrder: OpenWorkOrder; close: () => void }) {
  const stage = useWorkOrder(workOrder, stageOf);
  const hasChanges = useWorkOrder(workOrder, hasUnsavedHeader);
  const isLocked = useIsLocked(workOrder);
  const keep = async () => {
    workOrder.markAsOwn();
    if (await loaded(() => workOrder.keep().then(() => true))) close();
  };
  return stage === 'new' ? (
    <>
      <BigMaterialButton text={byKey('save_for_later')} color="inherit" data-testid="save-for-later-button" onClick={keep} />
      <BigMaterialButton
        text={byKey('start_work_order')}
        color="success"
        data-testid="start-button"
        onClick={() => startWorkOrder(workOrder)}
      />
    </>
  ) : (
    <>
      {hasChanges && (
        <BigMaterialButton text={byKey('save_header_changes')} data-testid="save-header-button" onClick={() => saveHeader(workOrder)} />
      )}
      <BigMaterialButton
        text={byKey('end_work_order')}
        color="error"
        data-testid="end-button"
        onClick={isLocked ? undefined : () => endWorkOrder(workOrder)}
      />
    </>
  );
}
