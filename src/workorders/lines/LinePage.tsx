import { useEffect, useRef, useState } from 'react';
import { beginForm, type SentForm } from '../../offline/lostAnswers/sentForms.ts';
import { byKey } from '../../text/texts.ts';
import { BigMaterialButton } from '../../ui/buttons.tsx';
import { confirm, confirmForPop, showToast } from '../../ui/dialogs/messages.tsx';
import { Form } from '../../ui/fields/Form.tsx';
import { PageFrame } from '../../ui/frames/PageFrame.tsx';
import type { PageTable } from '../../ui/navigation.tsx';
import { useBackGuard } from '../../ui/navigation.tsx';
import { settle } from '../editor/exchange.ts';
import type { OpenWorkOrder } from '../editor/openWorkOrder.ts';
import { deleteLine, saveWorkOrderLine } from './enterLines.ts';
import css from './LinePage.module.css';
import type { AnyLine, AnyLineKind } from './lineKinds.ts';

declare module '../../ui/navigation.tsx' {
  interface PageTable {
    /** A line of a work order, which it sends itself: what the server refuses stays open. Answers what was saved when another one is to follow. */
    workOrderLine: PageProps<WorkOrderLineProps, object>;
  }
}

interface WorkOrderLineProps {
  workOrder: OpenWorkOrder;
  kind: AnyLineKind;
  /** The one that is changed; none for a new one. */
  line?: AnyLine;
  /** The entries with which the form begins. */
  start: object;
  /** What was entered and sent before the app ended. */
  changes?: object;
  sending?: SentForm<object>;
}

/** The form in which one line of a work order is entered or changed. */
export default function LinePage({ workOrder, kind, line, start: first, close, ...begun }: PageTable['workOrderLine']) {
  /** A new line that was saved while the form stayed open: from then on it is changed, not added. */
  const [saved, setSaved] = useState<AnyLine>();
  const start = saved ? kind.entryOf(saved) : first;
  const [changes, setChanges] = useState(begun.changes);
  const form = useRef<HTMLFormElement>(null);
  const anotherFollows = useRef(false);
  const isNew = !line && !saved;
  const isUnsaved = !!changes || (isNew && !!kind.isWorkPicked);
  const entry = { ...start, ...changes };
  const hasNext = kind.hasNext?.(workOrder.type) ?? true;
  const forget = () => workOrder.change({ openLine: undefined });
  const end = (result?: object) => {
    forget();
    close(result);
  };
  useBackGuard(async () => {
    if (workOrder.now().settling) return false;
    const question = byKey('unsaved_line_changes_confirm_exit');
    const mayLeave = await confirmForPop(question, { skip: !isUnsaved, destructive: true, mustBeYesToPop: true });
    if (mayLeave) forget();
    return mayLeave;
  });

  const submit = (isNext: boolean) => {
    anotherFollows.current = isNext;
    form.current?.requestSubmit();
  };
  const [sending] = useState(() => begun.sending ?? beginForm<object>());
  /** Until it is saved or dropped, also after the end of the app. */
  const keep = () => workOrder.change({ openLine: { list: kind.list, line: line ?? saved, start, changes, sending } });
  // biome-ignore lint/correctness/useExhaustiveDependencies: the rest follows from these.
  useEffect(() => {
    if (isUnsaved || sending.triedAt) keep();
    else forget();
  }, [workOrder, changes, saved]);
  /** The question to which the user has said yes: after a failure they aren't asked the same again. */
  const agreed = useRef<string>(undefined);
  const save = async () => {
    // Enter in a field gets through the veil.
    if (workOrder.now().settling) return;
    const problem = kind.problem?.(entry, workOrder.type);
    if (problem) return void showToast(byKey(problem));
    const question = kind.question?.(entry, changes ?? {});
    if (question && question !== agreed.current && !(await confirm(question))) return;
    agreed.current = question;
    keep();
    const edited = { kind, line: line ?? saved, sending, start, changes: changes ?? {} };
    return settle(workOrder, () => saveWorkOrderLine(workOrder, edited));
  };
  const saveAndStay = async () => {
    const line = form.current?.checkValidity() ? await save() : undefined;
    if (!line) return;
    setSaved(line);
    setChanges(undefined);
    return line;
  };
  const remove = async (line: AnyLine) => {
    if (!(await confirm(byKey(kind.deleteQuestion), { destructive: true }))) return;
    if (await deleteLine(workOrder, { kind, line, sending })) end();
  };
  return (
    <PageFrame
      title={byKey(kind.title(isNew))}
      data-testid="work-order-line-page"
      bottom={
        <>
          {line && <BigMaterialButton text={byKey('delete')} color="error" onClick={() => remove(line)} />}
          {hasNext && (
            <BigMaterialButton
              text={byKey('save_and_new')}
              color="inherit"
              data-testid="save-and-new-button"
              onClick={() => submit(true)}
            />
          )}
          <BigMaterialButton text={byKey('save')} data-testid="save-button" onClick={() => submit(false)} />
        </>
      }
    >
      <div className={css.form}>
        {/* Each field tells what is wrong while the user types. */}
        <Form
          dense
          ref={form}
          onInput={(fields) => fields.checkValidity()}
          onSend={async () => (await save()) && end(anotherFollows.current ? entry : undefined)}
        >
          <kind.Fields
            entry={entry}
            change={(changed) => setChanges((before) => ({ ...before, ...changed }))}
            workOrder={workOrder}
            isNew={isNew}
            ensureSaved={async () => line ?? saveAndStay()}
          />
          {hasNext && kind.nextNote && <small>{byKey(kind.nextNote)}</small>}
        </Form>
      </div>
    </PageFrame>
  );
}
