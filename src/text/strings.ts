/** Croatian letters without their marks. */
export const plainLetters: Record<string, string> = { č: 'c', ć: 'c', ž: 'z', š: 's', đ: 'd', Č: 'C', Ć: 'C', Ž: 'Z', Š: 'S', Đ: 'D' };

/** A text as those write it who type in a hurry. */
export const removeDiacritics = (text: string) => text.replace(/[čćžšđ]/gi, (letter) => plainLetters[letter] ?? letter);

/** The texts that say something, one after the other; nothing when none does. */
export function concat(texts: readonly (string | null | undefined)[], separator = ' '): string | undefined {
  return texts.filter((text) => text?.trim()).join(separator) || undefined;
}

/** The codes that a company has written into one setting, such as "1, 2, D". */
export const codesIn = (setting: string | null | undefined, separator: ',' | ';' | RegExp = ','): string[] =>
  setting?.split(separator).flatMap((code) => code.trim() || []) ?? [];

/** Blanks around a text don't count, and no text is the same as an empty one. */
export const isSameText = (one: string | null | undefined, other: string | null | undefined) =>
  (one?.trim() ?? '') === (other?.trim() ?? '');

/** Capitals don't count either: the server may write what it was sent in its own way. */
export const isAlike = (one: string | null | undefined, other: string | null | undefined) =>
  isSameText(one?.toLowerCase(), other?.toLowerCase());

/** For sorting by characters alone, whatever the language. */
export const compareTexts = (one: string, other: string) => (one < other ? -1 : Number(one > other));

/** A text with a unit or an addition behind it, if there is one. */
export const suffix = (text: string, addition: string | null | undefined) => (addition ? `${text} ${addition}` : text);

/** Something is filled in: not blank, not zero, not false. `[first, second].find(truthy)` takes the first of several that is. */
export function truthy<T>(value: T): value is NonNullable<T> {
  if (typeof value === 'string') return value.trim() !== '';
  return value === 0 ? false : value != null && value !== false;
}

/** A company's text with places to fill, such as "Isporuka [acKey]". */
export function isTemplate(text: string): boolean {
  const opening = text.indexOf('[');
  return opening >= 0 && opening < text.indexOf(']');
}
