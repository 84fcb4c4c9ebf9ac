import type { Letters, ParagraphFormat } from '../blocks/blocks.ts';
import { plainBullet, written } from '../blocks/listNumbers.ts';
import type { ThemeFonts } from '../package/themeFonts.ts';
import { numberOf } from '../package/units.ts';
import { childrenOf, inside, isOn, type XmlElement } from '../package/xml.ts';
import { lettersOf, paragraphFormatOf, settingOf } from './formats.ts';

/** The place of a paragraph or a style in a list: which list, and how deep. */
export interface ListPlace {
  list?: string;
  level?: number;
}

export interface ListLevel {
  start: number;
  kind: string;
  /** "%1.%2" are the numbers of the first and the second level. */
  pattern: string;
  isDecimal: boolean;
  letters: Letters;
  paragraph: ParagraphFormat;
  gap: string;
}

interface List {
  /** Lists of one definition count on from each other. */
  definition: string;
  levels: (ListLevel | undefined)[];
  /** The levels that begin anew in this list. */
  restarts: Set<number>;
}

export type NumberedLists = ReadonlyMap<string, List>;

export function listPlace(paragraphProperties: XmlElement | undefined): ListPlace | undefined {
  const numbering = inside(paragraphProperties, 'w:numPr');
  if (!numbering) return;
  const [list, level] = ['w:numId', 'w:ilvl'].map((name) => settingOf(inside(numbering, name)));
  return { ...(list && { list }), ...(level && { level: numberOf(level) ?? 0 }) };
}

export const levelAt = (lists: NumberedLists, { list = '', level = 0 }: ListPlace = {}) => lists.get(list)?.levels[level];

/** `styles` are asked where a definition only names its style. */
export function readLists(numbering: XmlElement | undefined, styles: XmlElement | undefined, fonts: ThemeFonts): NumberedLists {
  const definitions = new Map(childrenOf(numbering, 'w:abstractNum').map((found) => [found.attributes['w:abstractNumId'] ?? '', found]));
  const numbers = new Map(childrenOf(numbering, 'w:num').map((found) => [found.attributes['w:numId'] ?? '', found]));

  function definitionOf(number: XmlElement | undefined, isLinked = false): string {
    const id = settingOf(inside(number, 'w:abstractNumId')) ?? '';
    const link = settingOf(inside(definitions.get(id), 'w:numStyleLink'));
    if (!link || isLinked) return id;
    const style = childrenOf(styles, 'w:style').find(({ attributes }) => attributes['w:styleId'] === link);
    return definitionOf(numbers.get(listPlace(inside(style, 'w:pPr'))?.list ?? ''), true);
  }

  const listOf = (number: XmlElement): List => {
    const definition = definitionOf(number);
    const levels = childrenOf(definitions.get(definition), 'w:lvl');
    const overrides = childrenOf(number, 'w:lvlOverride');
    const list: List = { definition, levels: [], restarts: new Set() };
    for (const level of [...levels, ...overrides.flatMap((override) => childrenOf(override, 'w:lvl'))]) {
      list.levels[depthOf(level)] = levelOf(level, fonts);
    }
    for (const override of overrides) {
      const start = numberOf(settingOf(inside(override, 'w:startOverride')));
      const level = list.levels[depthOf(override)];
      if (start === undefined || !level) continue;
      list.levels[depthOf(override)] = { ...level, start };
      list.restarts.add(depthOf(override));
    }
    return list;
  };
  return new Map([...numbers].map(([id, number]) => [id, listOf(number)]));
}

const depthOf = ({ attributes }: XmlElement) => numberOf(attributes['w:ilvl']) ?? 0;

function levelOf(level: XmlElement, fonts: ThemeFonts): ListLevel {
  const letters = lettersOf(inside(level, 'w:rPr'), fonts);
  const kind = settingOf(inside(level, 'w:numFmt')) ?? 'decimal';
  return {
    start: numberOf(settingOf(inside(level, 'w:start'))) ?? 1,
    kind,
    pattern: plainBullet(settingOf(inside(level, 'w:lvlText')) ?? '', letters.font),
    isDecimal: isOn(inside(level, 'w:isLgl'), 'w:val'),
    letters: kind === 'bullet' ? { ...letters, font: undefined } : letters,
    paragraph: paragraphFormatOf(inside(level, 'w:pPr')),
    gap: gaps[settingOf(inside(level, 'w:suff')) ?? 'tab'] ?? '\t',
  };
}

const gaps: Record<string, string> = { tab: '\t', space: ' ', nothing: '' };

/** Answers the number of each paragraph of a list, from the first to the last. */
export function listCounter(lists: NumberedLists): (place: ListPlace) => string {
  const reached = new Map<string, number[]>();
  const begun = new Set<string>();
  return ({ list: id = '', level: depth = 0 }) => {
    const list = lists.get(id);
    const level = list?.levels[depth];
    if (!list || !level) return '';
    const counts = reached.get(list.definition) ?? [];
    reached.set(list.definition, counts);
    const isNew = list.restarts.has(depth) && !begun.has(`${id} ${depth}`);
    begun.add(`${id} ${depth}`);
    const count = counts[depth];
    // Deeper levels begin anew.
    counts.length = depth;
    counts[depth] = isNew || count === undefined ? level.start : count + 1;
    return level.pattern.replace(/%(\d)/g, (_, position: string) => {
      const shown = list.levels[Number(position) - 1];
      const number = counts[Number(position) - 1] ?? shown?.start ?? 1;
      return written(number, level.isDecimal ? 'decimal' : shown?.kind);
    });
  };
}
