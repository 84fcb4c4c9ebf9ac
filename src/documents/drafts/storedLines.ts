import type { Article } from '../../articles/article.ts';
import {
  date,
  entries,
  flag,
  integer,
  list,
  needed,
  number,
  object,
  record,
  type StoredForm,
  text,
  tuple,
  whole,
  withNumbers,
} from '../../storage/drafts/storedForms.ts';
import {
  byTimeOfEntry,
  type DraftLine,
  type EditedLine,
  type EnteredLine,
  emptyLine,
  type LineSerials,
  type Pallet,
  type PickedSerial,
  type StockSerial,
} from './draftLine.ts';
import { enteredLineForm } from './storedInputs.ts';

/** The ERP's number fields that each company uses in its own way. */
export const ownNumbers = {
  anFieldNa: 0,
  anFieldNb: 0,
  anFieldNc: 0,
  anFieldNd: 0,
  anFieldNe: 0,
  anFieldNf: 0,
  anFieldNg: 0,
  anFieldNh: 0,
  anFieldNi: 0,
  anFieldNj: 0,
} as const;

export const articleForm = withNumbers<Article>({
  anDiscount: 0,
  anExcise: 0,
  anExciseP: 0,
  ...ownNumbers,
  anRtPrice: 0,
  anSalePrice: 0,
  anUmtoUm2: 0,
  anVat: 0,
  anWsprice: 0,
  anWsprice2: 0,
  anQtyInCodeDecPlace: 0,
  anDimWeight: 0,
});

export const palletForm = record<Pallet>({
  shortCode: needed(text),
  ssccCode: text,
  createdAt: needed(date),
  userId: whole,
  acRegion: text,
  acSubject: text,
});

type StoredSerial = Omit<PickedSerial, 'serialNumber' | 'stock'> & { item?: StockSerial };
type StoredSerials = Omit<LineSerials, 'serials'> & { serials: [serialNumber: string, picked: StoredSerial][] };

const serialForm = record<StoredSerial>({
  item: object(),
  quantity: needed(number),
  createdAt: needed(date),
  relatedSSCC: text,
  relatedPallet: palletForm,
});

const storedSerials = record<StoredSerials>({
  serials: needed(entries(serialForm)),
  usedSerials: needed(list(text)),
  quantityReached: needed(flag),
});

/** Stored by serial number. JSON forgets the order of those that are plain numbers; the time of entry brings it back. */
const serialsForm: StoredForm<LineSerials> = {
  read(stored) {
    const { serials, ...rest } = storedSerials.read(stored);
    const picked = serials.map(([serialNumber, { item, ...values }]): PickedSerial => ({ serialNumber, ...values, stock: item }));
    return { ...rest, serials: picked.some(isPlainNumber) ? picked.sort(byTimeOfEntry) : picked };
  },
  write: ({ serials, ...rest }) =>
    storedSerials.write({
      ...rest,
      serials: serials.map(({ serialNumber, stock, ...values }) => [serialNumber, { ...values, item: stock }]),
    }),
};

const isPlainNumber = ({ serialNumber }: PickedSerial) => /^\d{1,10}$/.test(serialNumber);

const storedLine = tuple<[number, Article, EnteredLine, LineSerials, Record<string, unknown>]>(
  integer,
  articleForm,
  enteredLineForm,
  serialsForm,
  object(),
);

/** A line as it is stored. One that isn't in the document yet has no number. */
export const writeLine = ({ number, article, entered, serials, extra }: EditedLine): unknown =>
  storedLine.write([number, article, entered, serials, extra] as Parameters<typeof storedLine.write>[0]);

/** A line is stored as a list of five, and the company's own scripts know it as that list. */
export const draftLineForm: StoredForm<DraftLine> = {
  read(stored) {
    const [number = 0, article, entered = emptyLine(article), serials, extra] = storedLine.read(stored);
    return { number, article, entered, serials, extra };
  },
  write: writeLine,
};
