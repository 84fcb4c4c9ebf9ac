import { inside, isOn, type XmlElement } from '../package/xml.ts';

/** A formula in one line, as people type it: "a=(b+c)/2". */
export function formulaText(element: XmlElement): string {
  const part = (name: string) => formulaText(inside(element, name) ?? nothing);
  const sign = (properties: string, name: string, usual: string) => inside(element, properties, name)?.attributes['m:val'] ?? usual;
  const raised = (text: string) => text && `^${grouped(text)}`;
  const lowered = (text: string) => text && `_${grouped(text)}`;
  switch (element.name) {
    case 'm:t':
      return element.text;
    case 'm:r':
      if (isOn(inside(element, 'w:rPr', 'w:vanish'), 'w:val')) return '';
      break;
    case 'w:del':
    case 'w:moveFrom':
      return '';
    case 'm:f':
      return `${grouped(part('m:num'))}/${grouped(part('m:den'))}`;
    case 'm:sSub':
    case 'm:sSup':
    case 'm:sSubSup':
      return grouped(part('m:e')) + lowered(part('m:sub')) + raised(part('m:sup'));
    case 'm:nary':
      return `${sign('m:naryPr', 'm:chr', '∫')}${lowered(part('m:sub'))}${raised(part('m:sup'))} ${part('m:e')}`;
    case 'm:rad':
      return `${part('m:deg')}√${grouped(part('m:e'))}`;
    case 'm:d': {
      const parts = element.children.filter(({ name }) => name === 'm:e').map(formulaText);
      return sign('m:dPr', 'm:begChr', '(') + parts.join(sign('m:dPr', 'm:sepChr', '|')) + sign('m:dPr', 'm:endChr', ')');
    }
  }
  return element.children.map(formulaText).join('');
}

const nothing: XmlElement = { name: '', attributes: {}, children: [], text: '' };

/** Without brackets only a word, a number or what has brackets already is read as one. */
const grouped = (text: string) => (/^([\p{L}\p{N}.,]*|\([^()]*\))$/u.test(text) ? text : `(${text})`);
