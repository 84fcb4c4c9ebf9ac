import type { Paper } from './columns.ts';

/** Writes EUR for €: the character set of receipt printers is older than the euro. Those built into a terminal know its sign. */
export const printableEuro = (text: string, paper: Paper) => (paper === 'small 58 mm' ? text : text.replaceAll('€', 'EUR'));
