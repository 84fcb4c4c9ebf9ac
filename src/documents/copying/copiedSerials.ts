import { isSame } from '../../serialNumbers/serialNumbers.ts';
import { sum } from '../../text/round.ts';
import { truthy } from '../../text/strings.ts';
import type { LineSerials } from '../drafts/draftLine.ts';
import { mergeSerials } from '../drafts/mergedLine.ts';
import type { SourceLine } from './conversion.ts';

/** The serial numbers of a line that stays as it was, or that is taken back: then they have a minus, as its quantity has. */
export function copiedSerials(
  { anQty, tHeMoveItemSerialNo, acIdentNavigation }: SourceLine,
  { negateValues, createdAt }: { negateValues: boolean; createdAt: string },
): LineSerials | undefined {
  const stored = tHeMoveItemSerialNo?.filter((serial) => truthy(serial?.acSerialNo)) ?? [];
  if (!stored.length) return;
  const serials = stored.map((serial) => ({
    serialNumber: serial?.acSerialNo ?? '',
    quantity: negateValues ? 0 - (serial?.anQty ?? 0) : (serial?.anQty ?? 0),
    createdAt,
    stock:
      acIdentNavigation?.tHeStockSerialNos?.find((stock) => stock && isSame(stock.acSerialNo ?? '', serial?.acSerialNo ?? '')) ?? undefined,
  }));
  const merged = mergeSerials([{ serials, usedSerials: [], quantityReached: false }]);
  return merged && { ...merged, quantityReached: sum(serials.map(({ quantity }) => quantity)) === (negateValues ? 0 - anQty : anQty) };
}
