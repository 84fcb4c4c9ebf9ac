import { sum } from '../../text/round.ts';
import { type Goods, type GoodsLine, type Part, total } from '../copying/goodsChain.ts';
import { type LineId, lineId } from '../drafts/draftLine.ts';
import type { Doing } from '../functionalities.ts';

/** A document that is being entered, as far as it matters to the goods of those that it is made of. */
export interface NewDocument {
  /** The documents that it is made of. */
  acKeys: readonly string[];
  does: Doing;
  /** What it is to these: it takes their place, takes them back, is like them, or takes their goods further. */
  way: 'changes' | 'takesBack' | 'repeats' | 'goesOn';
  /** How much it has of each of their lines. Without it, all. */
  taken?: ReadonlyMap<LineId, number>;
}

/** What was done with the goods of a document, so that the new one would do it once more. */
export interface Done {
  acKey: string;
  what: What;
  /** With all of them. */
  isWhole: boolean;
  /** The keys of the documents that have done it. */
  by: string[];
}

type What = 'billed' | 'takenBack' | 'cameBack' | 'credited' | 'returnCredited';

interface Claim {
  line: GoodsLine;
  what: What;
}

/** Tells what was done with the goods of each document that the new one is made of. */
export function goodsDone(goods: Goods, { acKeys, does, way, taken }: NewDocument): Map<string, Done[]> {
  const { done, madeOf, sourcesOf, roleOf, deliveredFor } = goods;

  /** How much the new document has of a line. */
  function takenOf(line: GoodsLine): number {
    if (!acKeys.includes(line.acKey)) return 0;
    return taken ? Math.abs(taken.get(lineId(line)) ?? 0) : size(line);
  }

  /** The delivery notes and returns that the new document bills, be it in place of a bill that was taken back. */
  let billedNow: ReadonlySet<string> | undefined;
  const isBilledNow = (acKey: string) => {
    billedNow ??= new Set([
      ...acKeys,
      ...acKeys
        .flatMap(goods.linesOf)
        .flatMap(deliveredFor)
        .map((line) => line.acKey),
    ]);
    return billedNow.has(acKey);
  };

  /** What came back and wasn't billed itself, nor is by the new document. */
  const unbilled = (part: Part) => {
    const isBilled = goods.does(part.line) === 'bill' || isBilledNow(part.line.acKey);
    const rest = isBilled ? 0 : part.quantity - total([...done(part.line, 'bills'), ...done(part.line, 'credits')]);
    return rest > 0 ? { ...part, quantity: rest } : [];
  };

  const creditsFor = (part: Part) =>
    goods.does(part.line) === 'bill' ? part : [...done(part.line, 'bills'), ...done(part.line, 'credits')];

  const partsOf: Record<What, (line: GoodsLine) => Part[]> = {
    billed: (line) => done(line, 'bills'),
    takenBack: (line) => done(line, 'takesBack').filter((part) => !takenOf(part.line)),
    cameBack: (line) => done(line, 'takesBack').flatMap(unbilled),
    credited: (line) => done(line, 'credits'),
    returnCredited: (line) =>
      deliveredFor(line)
        .flatMap((delivered) => done(delivered, 'takesBack').flatMap(creditsFor))
        .filter((part) => part.line.acKey !== line.acKey),
  };
  const amount = (what: What, line: GoodsLine) => total(partsOf[what](line));
  const size = ({ quantity }: GoodsLine) => Math.abs(quantity);

  /** What is told before so much of a delivered line is billed, or credited when it came back. */
  function whenBilled(line: GoodsLine, quantity: number): Claim[] {
    // The money for what came back is given by a bill or by a credit note.
    const settling: What[] = line.quantity < 0 ? ['billed', 'credited'] : ['billed'];
    const unpaid = size(line) - settling.reduce((sum, what) => sum + amount(what, line), 0);
    const claims: Claim[] = [
      ...(quantity > unpaid ? settling.map((what) => ({ line, what })) : []),
      ...(quantity > unpaid - amount('cameBack', line) ? [{ line, what: 'cameBack' as const }] : []),
    ];
    const sold = sourcesOf(line).filter((source) => roleOf(line, source) === 'takesBack' && !isBilledNow(source.acKey));
    return [...claims, ...sold.flatMap((each) => whenReturnIsCredited(each, line))];
  }

  /** Where a bill has added up notes with what came back, its quantity is smaller than what it has billed of them. */
  function billsAll(bill: GoodsLine) {
    const quantities = sourcesOf(bill).map(({ quantity }) => quantity * Math.sign(bill.quantity));
    return quantities.some((quantity) => quantity < 0) && sum(quantities) <= size(bill);
  }

  /** What came back may never have been billed. The bills of these goods may not count any more, or have been credited. */
  function whenReturnIsCredited(sold: GoodsLine, returned: GoodsLine): Claim[] {
    const billed = partsOf.billed(sold);
    const gone = total(billed) < size(sold) ? madeOf(sold, 'bills') : [];
    // What other returns brought back needn't have been.
    const isOpen = total([...billed, ...partsOf.cameBack(sold)]) < size(sold) && !billed.some(({ line }) => billsAll(line));
    // The bill may also have been written anew.
    const isUnbilled = isOpen || billed.some(({ line }) => [line, ...sourcesOf(line)].flatMap(sourcesOf).includes(returned));
    const isOnBill = madeOf(sold).some((line) => goods.does(line) !== 'deliver');
    const telling = isOnBill || !isUnbilled ? [sold] : goods.linesOf(sold.acKey);
    return [
      ...(isUnbilled ? telling.map((line) => ({ line, what: 'billed' as const })) : []),
      ...gone.map((line) => ({ line, what: 'takenBack' as const })),
      ...billed.map(({ line }) => ({ line, what: 'credited' as const })),
    ];
  }

  function claimsOn(line: GoodsLine, quantity: number): Claim[] {
    const did = goods.does(line);
    const all = (...whats: What[]) => whats.map((what) => ({ line, what }));
    if (way === 'changes') return all('billed', 'takenBack', 'credited');
    if (way === 'takesBack' && did !== 'bill') return all('takenBack');
    if (way === 'takesBack' || (does === 'credit' && did === 'bill')) return all('takenBack', 'credited', 'returnCredited');
    if (does === 'deliver') return way === 'goesOn' && quantity > size(line) - amount('takenBack', line) ? all('takenBack') : [];
    if (did === 'deliver') return does === 'bill' || line.quantity < 0 ? whenBilled(line, quantity) : all('credited');
    if (did === 'credit') return sourcesOf(line).map((credited) => ({ line: credited, what: 'credited' }));
    // A bill that stands is repeated as a new sale. One that only gave money back would give it back once more.
    const isSale = goods.linesOf(line.acKey).some((each) => each.quantity > 0);
    if (isSale && !goods.takesPlaceOf(line, quantity)) return [];
    return deliveredFor(line).flatMap((delivered) => whenBilled(delivered, Math.min(quantity, size(delivered))));
  }

  function doneWith(acKey: string): Done[] {
    const claims = goods.linesOf(acKey).flatMap((line) => {
      const quantity = takenOf(line);
      return quantity ? claimsOn(line, quantity) : [];
    });
    const told = new Map<string, Done>();
    for (const { line, what } of claims) {
      const by = partsOf[what](line).map((part) => part.line.acKey);
      const place = `${line.acKey} ${what}`;
      const before = told.get(place);
      if (!by.length) continue;
      const isWhole = before?.isWhole ?? goods.linesOf(line.acKey).every((each) => amount(what, each) >= size(each));
      told.set(place, { acKey: line.acKey, what, isWhole, by: [...new Set([...(before?.by ?? []), ...by])] });
    }
    return [...told.values()];
  }
  return new Map(acKeys.map((acKey) => [acKey, doneWith(acKey)]));
}
