import { roundToSensible } from '../../text/round.ts';
import { gs1Identifiers } from './gs1Identifiers.ts';
import { separator } from './symbologies.ts';

/** One statement of a GS1 code, such as 10 (batch) with the text AB1. */
export interface Gs1Element {
  identifier: string;
  data: string;
}

/** Everything that a GS1 code says, in its order; nothing when the text isn't one. */
export function readGs1(text: string): Gs1Element[] | undefined {
  const elements: Gs1Element[] = [];
  for (let rest of text.split(separator)) {
    while (rest) {
      const element = firstElement(rest);
      if (!element) return;
      elements.push(element);
      rest = rest.slice(element.identifier.length + element.data.length);
    }
  }
  return elements.length ? elements : undefined;
}

function firstElement(text: string): Gs1Element | undefined {
  for (const known of gs1Identifiers) {
    const [, identifier, data] = known.exec(text) ?? [];
    if (identifier && data) return { identifier, data };
  }
}

/** A weight or another measure: the last digit of its identifier tells how many decimals it has. */
export const measureOf = ({ identifier, data }: Gs1Element): number => roundToSensible(Number(data) / 10 ** Number(identifier.at(-1)));

const dated = /^(1[1-7]|4324|4325|4326|7003|7006|7007|7011|8008)$/;

/** The day that an element tells. Without a day of its own, or with one that the month doesn't have, it means the month's last day. */
export function dayOf({ identifier, data }: Gs1Element): Date | undefined {
  if (!dated.test(identifier)) return;
  const [year, month, day] = [0, 2, 4].map((start) => Number(data.slice(start, start + 2))) as [number, number, number];
  const lastDay = new Date(2000 + year, month, 0);
  return day && day < lastDay.getDate() ? new Date(2000 + year, month - 1, day) : lastDay;
}
