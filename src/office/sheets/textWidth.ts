import type { CellLook } from './readLooks.ts';

type Widths = readonly [there: number, here: number];

/** The widths of letters as shares of their size: in Calibri, the narrowest font that office programs usually take, and at most in those of devices. */
const groups: readonly (readonly [letters: string, widths: Widths])[] = [
  ["ijlI'|.,:;! ", [0.22, 0.28]],
  ['frt-()"', [0.3, 0.35]],
  ['cčćksšvxyzžJ/', [0.39, 0.52]],
  ['EFLSŠTYZŽ', [0.44, 0.65]],
  ['ABKPRVX', [0.51, 0.67]],
  ['CČĆDĐGHNOQU', [0.58, 0.76]],
  ['wmMW%&@', [0.74, 0.89]],
];

/** Digits and most small letters. */
const usual: Widths = [0.47, 0.57];

const widths = new Map(groups.flatMap(([letters, widths]) => [...letters].map((letter) => [letter, widths])));

/** About how wide a text is at least in the program that wrote it, and at most here, with the edges of its cell. */
export function textWidth(text: string, { size = 11, bold, indent = 0 }: CellLook = {}): { there: number; here: number } {
  let [there, here] = [0, 0];
  for (const letter of text) {
    const width = widths.get(letter) ?? usual;
    there += width[0];
    here += width[1];
  }
  const edge = indent * 7;
  return { there: there * size + edge, here: here * size * (bold ? 1.07 : 1) + edge + 6 };
}
