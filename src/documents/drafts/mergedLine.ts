import { firstNonZero, sum } from '../../text/round.ts';
import { concat } from '../../text/strings.ts';
import { type DraftLine, type LineSerials, lineId, type PickedSerial } from './draftLine.ts';

/** One line in place of several of the same article, on a card or in what is sent. */
export function mergeLines(lines: readonly [DraftLine, ...DraftLine[]]): DraftLine {
  const [first] = lines;
  if (lines.length === 1) return first;
  const entries = lines.map(({ entered }) => entered);
  const named = entries.flatMap(({ originPantheonDetails }) => originPantheonDetails ?? []);
  // Goods that were entered piece by piece can all be from one line.
  const sources = [...new Map(named.map((source) => [lineId(source), source])).values()];
  return {
    ...first,
    entered: {
      ...first.entered,
      originPantheonDetails: sources.length ? sources : undefined,
      quantity: sum(entries.map(({ quantity }) => quantity)),
      packQuantity: sum(entries.map(({ packQuantity }) => packQuantity)),
      price: firstNonZero(...entries.map(({ price }) => price)),
      note: concat(entries.map(({ note }) => note)) ?? '',
      scans: entries.flatMap(({ scans }) => scans ?? []),
    },
    serials: mergeSerials(lines.map(({ serials }) => serials)),
  };
}

/** The serial numbers of several lines as those of one. Whether they make up its quantity has to be seen again. */
export function mergeSerials(lines: readonly (LineSerials | undefined)[]): LineSerials | undefined {
  const entered = lines.filter((serials) => serials !== undefined);
  if (!entered.length) return;
  const serials = new Map<string, PickedSerial>();
  for (const picked of entered.flatMap((line) => line.serials)) {
    const same = serials.get(picked.serialNumber);
    serials.set(picked.serialNumber, same ? withMore(same, picked) : picked);
  }
  return { serials: [...serials.values()], usedSerials: entered.flatMap(({ usedSerials }) => usedSerials), quantityReached: false };
}

const withMore = (picked: PickedSerial, more: PickedSerial): PickedSerial => ({
  ...picked,
  quantity: sum([picked.quantity, more.quantity]),
  relatedPallet: picked.relatedPallet ?? more.relatedPallet,
  relatedSSCC: picked.relatedSSCC ?? more.relatedSSCC,
});
