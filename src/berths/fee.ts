/*
 * Turns a service's excise into one labelled text: the fixed amount comes first, then the
 * percentage, then the other value, and undefined when none is set.
 */
import type { BerthLine } from '../documents/drafts/berthDraft.ts';
import { formatNumber, formatPercent } from '../text/format.ts';
import { byKey } from '../text/texts.ts';

/** The fee on top of a service's price, with its label. */
export function feeText(service: BerthLine['service']): { label: string; value: string } | undefined {
  const { anExcise, anExcisePercent, anExciseValue } = service ?? {};
  if (anExcise) return { label: 'EUR', value: formatNumber(anExcise) };
  // The rate is kept in percent points: 5 is formatted from 0.05.
  if (anExcisePercent) return { label: byKey('fee'), value: formatPercent(anExcisePercent / 100) };
  if (anExciseValue) return { label: 'EUR', value: formatNumber(anExciseValue) };
}
