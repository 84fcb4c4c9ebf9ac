import { useMemo } from 'react';
import { lettersStyle, lookStyle } from './lookStyle.ts';
import type { Workbook } from './readWorkbook.ts';
import { SheetView } from './SheetView.tsx';
import css from './WorkbookView.module.css';

/** The sheets below each other, each under its name. */
export function WorkbookView({ workbook }: { workbook: Workbook }) {
  const [plain] = workbook.looks;
  const looks = useMemo(() => workbook.looks.map((look) => lookStyle(look, plain)), [workbook, plain]);
  return workbook.sheets.map((sheet) => (
    <section key={sheet.name} aria-label={sheet.name} className={css.sheet}>
      <h2>{sheet.name}</h2>
      <SheetView sheet={sheet} looks={looks} letters={lettersStyle(plain)} />
    </section>
  ));
}
