import { childrenOf, inside } from '../package/xml.ts';
import type { Reader } from '../readOffice.ts';

export interface Workbook {
  kind: 'workbook';
  sheets: Sheet[];
}

export interface Sheet {
  name: string;
}

export const readWorkbook: Reader<Workbook> = async (_main, root) => {
  const sheets = childrenOf(inside(root, 'x:sheets'), 'x:sheet');
  return { kind: 'workbook', sheets: sheets.map(({ attributes }) => ({ name: attributes.name ?? '' })) };
};
