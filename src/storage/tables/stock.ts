import { codebook } from './table.ts';

export const pantheonTHeStock = codebook(['acIdent', 'acWarehouse'], {
  acIdent: 'text',
  acWarehouse: 'text',
  anStock: 'real',
  /** The part of anStock that is promised to customers: only the rest is left to sell. */
  anReserved: 'real',
  anLastPrice: 'real',
  adTimeChg: 'seconds',
});

/** The serial numbers in stock; the same one can lie there with several due dates. */
export const pantheonTHeStockSerialNo = codebook(['acWarehouse', 'acIdent', 'acSerialNo', 'adDateDue'], {
  acWarehouse: 'text',
  acIdent: 'text',
  acSerialNo: 'text',
  acFree: 'text',
  anStock: 'real required',
  anReserved: 'real required',
  adTimeChg: 'seconds',
  adDateDue: 'seconds required',
});

/** Serial number types: how the serial numbers of some articles are made. */
export const pantheonTHeSetItemSnt = codebook(['acColumn'], {
  acColumn: 'text',
  acName: 'text',
  acType: 'text',
  anQid: 'integer required',
  adTimeChg: 'seconds',
});

/** The serial numbers that belong to a type. */
export const pantheonTHeSetItemSntitem = codebook(['acColumn', 'acSerialNo'], {
  acColumn: 'text',
  acSerialNo: 'text',
  anSeqNo: 'integer',
  anQid: 'integer required',
  adTimeChg: 'seconds',
});

/** The parts of which a type's serial numbers consist. */
export const pantheonTHeSetItemSntSerialNo = codebook(
  ['acColumn', 'anNo'],
  {
    acColumn: 'text',
    acInternal: 'text',
    acMessage: 'text',
    /** The place of the value within anLen characters: "L", "R", "C" or "0". */
    acHandling: 'text',
    acSqlselectDefault: 'text',
    acName: 'text',
    /** The GS1 identifiers, separated by commas, whose value fills this part. */
    gs1Mapping: 'text',
    gS1FieldFormat: 'text',
    gS1FieldMask: 'text',
    /** An SQL type, such as varchar or date. */
    gS1FieldType: 'text',
    anNo: 'integer required',
    anLen: 'integer required',
    anNameLength: 'integer required',
    anQid: 'integer required',
    adTimeChg: 'seconds',
  },
  { gs1Mapping: 'gS1Mapping' },
);
