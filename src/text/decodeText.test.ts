import { expect, test } from 'vitest';
import { decodeText } from './decodeText.ts';

const bytes = (...parts: (string | number)[]) =>
  Uint8Array.from(parts.flatMap((part) => (typeof part === 'number' ? part : [...Buffer.from(part)])));
const declared = (encoding: string) => `<?xml version='1.0' encoding='${encoding}'?>`;

test.each([
  ['UTF-8 without being told', bytes('Čačak'), undefined, 'Čačak'],
  ['UTF-8 with a mark', bytes(0xef, 0xbb, 0xbf, 'č'), undefined, 'č'],
  ['what the server says, in quotes and capitals', bytes(0xe9), 'text/xml; charset="ISO-8859-1"', 'é'],
  ['what the server says, before what the file says', bytes(declared('latin1'), 'č'), 'text/xml;charset=utf-8', `${declared('latin1')}č`],
  ['what the file says', bytes(declared('Latin1'), 0xe9), 'text/xml', `${declared('Latin1')}é`],
  ['UTF-8 that calls itself Latin-1', bytes(declared('latin1'), 'č'), '', `${declared('latin1')}č`],
  ['two bytes a character, low one first, whatever anybody says', bytes(0xff, 0xfe, 0x0d, 1, 0x61), 'text/xml;charset=utf-8', 'č'],
  ['two bytes a character, high one first', bytes(0xfe, 0xff, 1, 0x0d), '', 'č'],
  ['two bytes a character without a mark, as the server names them', bytes(0x61, 0, 0x0d, 1), 'text/xml; charset=utf-16', 'ač'],
  ['the high one first, too', bytes(0, 0x61, 1, 0x0d), 'text/xml; charset="UTF-16BE"', 'ač'],
  ['one byte a character that is called two', bytes('ač'), 'text/xml; charset=utf-16', 'ač'],
  ['Croatian letters of older programs', bytes(declared('windows-1250'), 0xe8, 0x9a), '', `${declared('windows-1250')}čš`],
  [
    'them also when the server calls them UTF-8',
    bytes(declared('windows-1250'), 0xe8),
    'text/xml;charset=utf-8',
    `${declared('windows-1250')}č`,
  ],
  ['UTF-8 that says it were older', bytes(declared('windows-1250'), 'č'), '', `${declared('windows-1250')}č`],
  ['Croatian letters that nobody told of', bytes('Vi', 0x9a, 'nja'), 'text/plain', 'Višnja'],
  ['Italian letters as the server names them', bytes('societ', 0xe0), 'text/plain; charset=windows-1252', 'società'],
  [
    'Italian letters as the file names them, whatever the server says',
    bytes(declared('ISO-8859-1'), 'pi', 0xf9),
    'text/xml;charset=utf-8',
    `${declared('ISO-8859-1')}più`,
  ],
  ['a web page as it says', bytes('<html><meta charset="windows-1252">', 0xe0), 'text/html', '<html><meta charset="windows-1252">à'],
  ['an encoding that nobody knows', bytes('č'), 'text/xml;charset=klingon', 'č'],
  ['a single byte', bytes(0xff), '', '˙'],
  ['nothing', bytes(), undefined, ''],
])('reads %s', (_, file, contentType, text) => expect(decodeText(file, contentType)).toBe(text));
