import type { Letters, Text } from './blocks.ts';

/** By the last two digits of their number. */
const signs: Record<'symbol' | 'wingdings', Record<string, string>> = {
  symbol: {
    '44': 'Δ',
    '53': 'Σ',
    '57': 'Ω',
    '61': 'α',
    '62': 'β',
    '6D': 'μ',
    '70': 'π',
    A3: '≤',
    AE: '→',
    B0: '°',
    B1: '±',
    B3: '≥',
    B4: '×',
    B8: '÷',
    B9: '≠',
    BB: '≈',
  },
  wingdings: { '28': '☎', '2A': '✉', '6F': '☐', A8: '☐', E0: '→', FB: '✗', FC: '✓', FD: '☒', FE: '☑' },
};

/** A text as any font can show it. */
export function textIn({ capitals, hidden, ...letters }: Letters, written: string): Text {
  const text = plainSigns(written, letters.font);
  return {
    kind: 'text',
    text: capitals ? text.toUpperCase() : text,
    letters: text === written ? letters : { ...letters, font: undefined },
  };
}

/** The fonts Symbol and Wingdings have their signs where other fonts have nothing. */
export function plainSigns(text: string, font = ''): string {
  const known = signs[/^symbol/i.test(font) ? 'symbol' : 'wingdings'];
  return text.replace(/[\uF020-\uF0FF]/g, (sign) => known[sign.charCodeAt(0).toString(16).slice(-2).toUpperCase()] ?? '•');
}
