import type { Workbook } from './readWorkbook.ts';

/** The sheets below each other, each under its name. */
export function WorkbookView({ workbook }: { workbook: Workbook }) {
  return workbook.sheets.map(({ name }) => <h2 key={name}>{name}</h2>);
}
