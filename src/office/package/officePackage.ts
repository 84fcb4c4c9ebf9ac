import { filesOf } from '../../device/zip.ts';
import { childrenOf, readXml, type XmlElement } from './xml.ts';

/** One file inside an office file. It knows by ids and types which others it uses; nobody needs their names. */
export interface Part {
  /** As it is: a picture, a font. */
  blob: () => Promise<Blob>;
  text: () => Promise<string>;
  /** See `readXml`. */
  xml: (taken?: Parameters<typeof readXml>[1]) => Promise<XmlElement>;
  /** The part that an element means with `r:id` or `r:embed`. */
  byId: (id: string | undefined) => Promise<Part | undefined>;
  /** The first part of a type, such as "styles", "theme" or "slideLayout". */
  byType: (type: string) => Promise<Part | undefined>;
}

interface Relationship {
  id?: string;
  type?: string;
  target: string;
}

/** Opens an office file at its main part: the text, the workbook or the presentation. */
export async function openPackage(file: Blob): Promise<Part> {
  const content = new Uint8Array(await file.arrayBuffer());
  const files = new Map([...filesOf(content)].map(([name, unpack]) => [name.replaceAll('\\', '/').toLowerCase(), unpack]));
  const parts = new Map<string, Promise<Part | undefined>>();

  /** Always the same for the same name, so that what many slides share is read and kept once. */
  function part(name: string) {
    const found = parts.get(name) ?? makePart(name);
    parts.set(name, found);
    return found;
  }

  async function makePart(name: string): Promise<Part | undefined> {
    const unpack = files.get(name);
    if (!unpack) return;
    const related = await relationships(name);
    const to = async (found?: Relationship) => found && part(found.target);
    let blob: Promise<Blob> | undefined;
    return {
      blob: () => {
        const type = name.endsWith('.svg') ? 'image/svg+xml' : '';
        blob ??= unpack()
          .arrayBuffer()
          .then((content) => new Blob([content], { type }));
        return blob;
      },
      text: () => textIn(unpack()),
      xml: async (taken) => readXml(await textIn(unpack()), taken),
      byId: (id) => to(related.find((relationship) => id !== undefined && relationship.id === id)),
      byType: (type) => to(related.find((relationship) => relationship.type === type)),
    };
  }

  async function relationships(name: string): Promise<Relationship[]> {
    const unpack = files.get(name.replace(/[^/]*$/, '_rels/$&.rels'));
    if (!unpack) return [];
    return childrenOf(readXml(await textIn(unpack())), 'rels:Relationship')
      .filter(({ attributes }) => attributes.TargetMode !== 'External')
      .map(({ attributes }) => ({
        id: attributes.Id,
        // The address before its last word differs between programs.
        type: attributes.Type?.replace(/.*\//, ''),
        target: partName(attributes.Target ?? '', name),
      }));
  }

  const main = (await relationships('')).find(({ type }) => type === 'officeDocument');
  const found = main && (await part(main.target));
  if (!found) throw new Error('Not an office file');
  return found;
}

/** In bytes. A few kilobytes may unpack to more than a device can hold; nobody writes so much. */
const longestText = 200_000_000;

/** Reads an unpacked text piece by piece, which is also much quicker than the browser's own `text()`. */
export async function textIn({ body, headers }: Response): Promise<string> {
  const count = (bytes: number) => {
    if (bytes > longestText) throw new Error('Too much text');
  };
  count(Number(headers.get('Content-Length')));
  const reader = body?.getReader();
  const decoder = new TextDecoder();
  let text = '';
  let length = 0;
  for (let piece = await reader?.read(); piece?.value; piece = await reader?.read()) {
    // The archive may have said less.
    length += piece.value.length;
    count(length);
    text += decoder.decode(piece.value, { stream: true });
  }
  return text + decoder.decode();
}

/** A target counts from the folder of the part that names it ("../media/image1.png"), or from the top ("/xl/styles.xml"). */
function partName(target: string, from: string): string {
  const steps = /^[/\\]/.test(target) ? [] : from.split('/').slice(0, -1);
  for (const step of target.toLowerCase().split(/[/\\]/)) {
    if (step === '..') steps.pop();
    else if (step && step !== '.') steps.push(step);
  }
  return steps.join('/');
}
