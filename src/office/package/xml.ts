import { SaxesParser } from 'saxes';

/**
 * An element of an office file. Names begin with the usual letters of their namespace ("w:p", "x:row", "a:off"), whatever the file itself calls
 * it. Attributes without a namespace have no such beginning.
 */
export interface XmlElement {
  name: string;
  attributes: Readonly<Record<string, string>>;
  children: XmlElement[];
  /** The text that stands directly in it. */
  text: string;
}

/** The main ones have two addresses each: programs may save "strictly". */
const namespaces: Record<string, string> = {
  'http://schemas.openxmlformats.org/wordprocessingml/2006/main': 'w',
  'http://purl.oclc.org/ooxml/wordprocessingml/main': 'w',
  'http://schemas.openxmlformats.org/spreadsheetml/2006/main': 'x',
  'http://purl.oclc.org/ooxml/spreadsheetml/main': 'x',
  'http://schemas.openxmlformats.org/presentationml/2006/main': 'p',
  'http://purl.oclc.org/ooxml/presentationml/main': 'p',
  'http://schemas.openxmlformats.org/drawingml/2006/main': 'a',
  'http://purl.oclc.org/ooxml/drawingml/main': 'a',
  'http://schemas.openxmlformats.org/drawingml/2006/picture': 'pic',
  'http://purl.oclc.org/ooxml/drawingml/picture': 'pic',
  'http://schemas.openxmlformats.org/drawingml/2006/wordprocessingDrawing': 'wp',
  'http://purl.oclc.org/ooxml/drawingml/wordprocessingDrawing': 'wp',
  'http://schemas.openxmlformats.org/officeDocument/2006/relationships': 'r',
  'http://purl.oclc.org/ooxml/officeDocument/relationships': 'r',
  'http://schemas.openxmlformats.org/officeDocument/2006/math': 'm',
  'http://purl.oclc.org/ooxml/officeDocument/math': 'm',
  'http://schemas.openxmlformats.org/package/2006/relationships': 'rels',
  'http://schemas.openxmlformats.org/markup-compatibility/2006': 'mc',
  'http://schemas.microsoft.com/office/word/2010/wordprocessingShape': 'wps',
  'http://schemas.microsoft.com/office/word/2010/wordprocessingGroup': 'wpg',
  'urn:schemas-microsoft-com:vml': 'v',
  'http://www.w3.org/XML/1998/namespace': 'xml',
};

const nameOf = ({ uri, local }: { uri: string; local: string }) => (uri ? `${namespaces[uri] ?? 'other'}:${local}` : local);

/** Elements of which there may be thousands, such as rows: each is given over when it was read, and doesn't stay in the tree. */
type Taken = Record<string, (element: XmlElement) => void>;

/** Reads a part of an office file. */
export function readXml(text: string, taken: Taken = {}): XmlElement {
  const pieces = readXmlInPieces(text, taken);
  let piece = pieces.next();
  while (!piece.done) piece = pieces.next();
  return piece.value;
}

const pieceLength = 50_000;

/** Reads a text in pieces, for callers that need its beginning sooner, or the rest perhaps not at all. */
export function* readXmlInPieces(text: string, taken: Taken): Generator<void, XmlElement> {
  const root: XmlElement = { name: '', attributes: {}, children: [], text: '' };
  const open = [root];
  const parser = new SaxesParser({ xmlns: true, position: false });
  parser.on('opentag', (tag) => {
    const attributes: Record<string, string> = {};
    for (const name in tag.attributes) {
      const attribute = tag.attributes[name];
      if (attribute) attributes[nameOf(attribute)] = attribute.value;
    }
    open.push({ name: nameOf(tag), attributes, children: [], text: '' });
  });
  const write = (text: string) => {
    const element = open.at(-1);
    if (element) element.text += text;
  };
  parser.on('text', write);
  parser.on('cdata', write);
  parser.on('closetag', () => {
    const element = open.pop();
    if (!element) return;
    const take = taken[element.name];
    if (take) take(element);
    else open.at(-1)?.children.push(element);
  });
  for (let place = 0; place < text.length; place += pieceLength) {
    parser.write(text.slice(place, place + pieceLength));
    yield;
  }
  parser.close();
  return root.children[0] ?? root;
}

/** The element at the end of a way that leads from child to child: `inside(paragraph, 'w:pPr', 'w:jc')`. */
export function inside(element: XmlElement | undefined, ...way: string[]): XmlElement | undefined {
  return way.reduce((found, name) => found?.children.find((child) => child.name === name), element);
}

/** All children of this name. */
export const childrenOf = (element: XmlElement | undefined, name: string): XmlElement[] =>
  element?.children.filter((child) => child.name === name) ?? [];

/** A property such as bold is on when it is there, unless it says otherwise. */
export const isOn = (element: XmlElement | undefined, attribute = 'val') => !!element && !isOff(element.attributes[attribute]);

/** The value of an attribute. */
export const isTrue = (value: string | undefined) => value === '1' || value === 'true';

const isOff = (value = '') => ['0', 'false', 'off'].includes(value);
