import { firstNonZero, sum } from '../../text/round.ts';
import { concat } from '../../text/strings.ts';
import type { DraftItem, ItemSerials, PickedSerial } from './draftItem.ts';

/** One item in place of several of the same article, on a card or in what is sent. */
export function mergeItems(items: readonly [DraftItem, ...DraftItem[]]): DraftItem {
  const [first] = items;
  if (items.length === 1) return first;
  const lines = items.map(({ entered }) => entered);
  const sources = lines.flatMap(({ originPantheonDetails }) => originPantheonDetails ?? []);
  return {
    ...first,
    entered: {
      ...first.entered,
      originPantheonDetails: sources.length ? sources : undefined,
      quantity: sum(lines.map(({ quantity }) => quantity)),
      packQuantity: sum(lines.map(({ packQuantity }) => packQuantity)),
      price: firstNonZero(...lines.map(({ price }) => price)),
      note: concat(lines.map(({ note }) => note)) ?? '',
      scans: lines.flatMap(({ scans }) => scans ?? []),
    },
    serials: mergeSerials(items.map(({ serials }) => serials)),
  };
}

/** Whether they still make up the quantity has to be seen again. */
export function mergeSerials(lines: readonly (ItemSerials | undefined)[]): ItemSerials | undefined {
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
