import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test } from 'vitest';
import { withWholeNumbers } from './wholeNumbers.tsx';

/** What stays whole stands in brackets, and a line may end at each bar. */
const shown = (text: string) =>
  renderToStaticMarkup(withWholeNumbers(text))
    .replaceAll(/<span[^>]*>(.*?)<\/span>/g, '[$1]')
    .replaceAll('<wbr/>', '|');

test.each([
  ['Račun 26-3000-0000432 od 05. 03. 2026. 07:04', 'Račun [26-3000-0000432] od [05. 03. 2026. 07:04]'],
  ['Ostalo je 2,00 KOM za -4,50 €', 'Ostalo je [2,00 KOM] za [-4,50 €]'],
  ['Bijela 10 l: 2 → 5 KOM · Cijena 1.210,00 → 12,50', 'Bijela [10 l]: [2 → 5 KOM] · Cijena [1.210,00 → 12,50]'],
  ['Kupac je odbio e-račun', 'Kupac je odbio [e-račun]'],
  ['VIJ-0001, 3859200000016, D0001', '[VIJ-0001], 3859200000016, D0001'],
  ['+385 91 234 5678', '[+385 91 234 5678]'],
  ['26-3000-0000432, 26-3000-0000433', '[26-3000-0000432], [26-3000-0000433]'],
  ['Zovite 01 555 2610 ili +385 52 555 1331, u 16 sati', 'Zovite [01 555 2610] ili [+385 52 555 1331], u 16 sati'],
  ['Poslano na lucija.simic@kupac.example', 'Poslano na lucija.simic@|kupac.example'],
])('"%s" breaks only between words', (text, expected) => expect(shown(text)).toBe(expected));
