/** How many of a file's units make a point, which is one unit on the screen. */
const perPoint = { emu: 12700, twips: 20, halfPoints: 2, eighths: 8 } as const;

/** A length of a file in points; nothing when it is missing or no number. */
export function points(text: string | undefined, unit: keyof typeof perPoint): number | undefined {
  const length = numberOf(text);
  return length === undefined ? undefined : length / perPoint[unit];
}

export function numberOf(text: string | undefined): number | undefined {
  const number = text?.trim() ? Number(text) : Number.NaN;
  return Number.isFinite(number) ? number : undefined;
}
