import { useLayoutEffect, useRef } from 'react';
import { type StoreApi, useStore } from 'zustand';
import { byKey } from '../../../text/texts.ts';
import { TextField } from '../../../ui/fields/TextField.tsx';
import { type OpenDocument, useView } from '../openDocument.ts';
import css from './LinesTab.module.css';
import { entryProblem, type PriceEntry } from './priceEntry.ts';
import { priceText } from './priceField.ts';

/** The field over the lines of a price change: it takes what is typed after a scan as the new price of the article. */
export function PriceBar({ document }: { document: OpenDocument }) {
  const entry = useView(document, ({ priceEntry }) => priceEntry);
  return entry && <PriceOfLatest document={document} entry={entry} />;
}

function PriceOfLatest({ document: { type, view, now }, entry }: { document: OpenDocument; entry: StoreApi<PriceEntry> }) {
  const { code, text, line, isRefused } = useStore(entry);
  const field = useRef<HTMLInputElement>(null);
  /** Where the user was: from there they go on after Enter, and don't conclude the document with the next one. */
  const before = useRef<HTMLElement>(null);
  useLayoutEffect(() => {
    if (entry.getState().isLeft || document.activeElement === field.current) return;
    before.current = document.activeElement as HTMLElement | null;
    field.current?.focus();
  }, [entry]);
  const leave = () => {
    field.current?.checkValidity();
    entry.setState({ isLeft: true });
  };
  const finish = () => {
    if (!field.current?.checkValidity()) return;
    view.setState({ priceEntry: undefined });
    before.current?.focus();
  };
  return (
    <div className={css.price}>
      <TextField
        ref={field}
        label={isRefused ? byKey('scan_x_was_not_taken', code) : `${byKey('price')}: ${line?.article?.acName?.trim() ?? code}`}
        hint={line && priceText(line, now().customer, type)}
        inputMode="decimal"
        value={text}
        rules={() => entryProblem(entry.getState(), type)}
        reserveErrorTextSpace={false}
        onChange={(typed) => entry.setState({ text: typed, objection: undefined, isLeft: false })}
        onBlur={leave}
        onSubmit={finish}
        data-testid="scanned-price"
      />
    </div>
  );
}
