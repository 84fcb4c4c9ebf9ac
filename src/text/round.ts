/**
 * The one way in which money and quantities are rounded: half away from zero, as on paper. It goes by the digits that people read, so that
 * 1.005 is 1.01 although the computer holds a little less. The digits after the 13th are what earlier computing left there.
 * Negative places round to tens, hundreds and so on.
 */
export function roundToSensible(value: number, places = 3): number {
  if (!Number.isFinite(value)) return value;
  const size = Math.abs(Number(value.toPrecision(13)));
  const rounded = movePoint(Math.round(movePoint(size, places)), -places);
  return value < 0 && rounded !== 0 ? -rounded : rounded;
}

export const roundToCents = (amount: number) => roundToSensible(amount, 2);

/** Adds up what people entered, without what computing leaves behind the last digit: 0.1 and 0.2 are 0.3. */
export const sum = (values: readonly number[]) =>
  roundToSensible(
    values.reduce((total, value) => total + value, 0),
    9,
  );

function movePoint(value: number, places: number) {
  const [digits, exponent = 0] = String(value).split('e');
  return Number(`${digits}e${Number(exponent) + places}`);
}

/** A price or a rebate can come from several places: the first that says something counts. */
export const firstNonZero = (...numbers: (number | null | undefined)[]): number => numbers.find((number) => number) ?? 0;
