import { expect, test } from 'vitest';
import type { PdfSettings } from '../../pdf/a4.ts';
import { paperText } from '../../pdf/testing.ts';
import { settings } from '../../printing/tickets/testing.ts';
import { loadedWorkOrder } from '../editor/testing.ts';
import { isDrawing } from './signature.ts';
import { workOrderPaper } from './workOrderPaper.ts';

const order = loadedWorkOrder(
  {
    acKey: '2680000000007',
    adDate: '2026-03-05T00:00:00+01:00',
    acIssuer: 'K2',
    acPrsn3: 'K1',
    customerName: '*Grad Split*',
    customerPostName: 'Split',
    receiverName: 'Vrtić Maslačak',
    acContactPrsn: 'Mate ',
    anClerkAcSurname: 'Jurić',
    acNote: 'Zvati ujutro',
    acDoc1: 'U-7',
    adDateDoc1: '2026-03-01T00:00:00+01:00',
  },
  {
    workReceptions: [
      { acIdent: 'U100', acName: 'Bojler', acSerialNo: 'A1', acNote: 'ne grije', anQty: 1, acUm: 'KOM' },
      { acIdent: 'a200', acName: 'Crijevo', anQty: 2, acUm: 'M' },
    ],
    workMaterial: [{ acIdent: 'M1', acName: 'Grijač', anQty: 0.125, acUm: 'KOM', acNote: 'novi' }],
    workSpec: [
      { acIdent: 'R1', acName: 'Popravak', acWorker: 'LJ', adWorkStart: '2026-03-05T08:00:00+01:00', anWork: 1.5 },
      { acIdent: 'R1', acName: 'Put', acWorker: 'AN', adWorkStart: '2026-03-05T00:00:00+01:00', adWorkEnd: null, anWork: null },
    ],
    workReclamations: [{ acIdent: 'C1', acName: 'Pumpa', anQty: 1, acUm: 'KOM' }],
  },
);

function printed(connectionName: string) {
  const type = { functionality: 'WORK_ORDERS_RECEPTION', quantityDecimalPlaces: 3, workOrderPrintSpecificationDuration: true } as const;
  const { user, ...others } = settings(type, { connectionName });
  const technician = { ...user, pantheonUser: { pantheonAcWorker: 'LJ ' } };
  return paperText(workOrderPaper(order, { ...others, user: technician } as unknown as PdfSettings));
}

test('a work order on paper: for whom, what was brought in, used and done, by whom and how long', () => {
  expect(printed('Vesk-Vamo')).toMatchInlineSnapshot(`
    "Kupac | Grad Split
    Adresa
    Mjesto | Split
    OIB
    Primatelj | Vrtić Maslačak
    Adresa
    Mjesto
    OIB
    Kontakt na mj. troška | Mate
    Datum | 05. 03. 2026.
    Vezni dokument 1 | U-7 (01. 03. 2026.)
    Serviseri | LJ
     | AN
    Radni nalog 26-800-000007
    Uređaj | Bojler
    Serijski broj | A1
    Zatečeno stanje | ne grije
    Crijevo
    MATERIJALI:
    R. br. | Materijal | Količina | JM
    1. | Grijač; novi | 0,125 | KOM
    SPECIFIKACIJA:
    R. br. | Naziv | Od | Do | Sati
    1. | Popravak | 05. 03. 2026. 08:00 |  | 1,500
    2. | Put | 05. 03. 2026. |  | 0,000
    REKLAMACIJE:
    R. br. | Naziv | Količina | JM
    1. | Pumpa | 1,000 | KOM
    Napomena: Zvati ujutro
    Hvala!
    Korisnik
    Ime i prezime | Mate
    Potpis"
  `);
});

test('one company keeps its older paper', () => {
  expect(printed('VESK Servis')).toMatchInlineSnapshot(`
    "Kupac | *Grad Split*
    Adresa
    Mjesto | Split
    OIB
    Datum | 05. 03. 2026.
    Kontakt na mj. troška | Mate
    Referent | LJ
    Serviser | Jurić
    Napomena | Zvati ujutro
    Radni nalog 26-800-000007
    Prijem
    R. br. | Naziv | Šifra | Količina | JM
    1. | Bojler; ne grije | U100 | 1,000 | KOM
    2. | Crijevo | a200 | 2,000 | M
    Materijali
    R. br. | Materijal | Šifra | Količina | JM
    1. | Grijač; novi | M1 | 0,125 | KOM
    Specifikacija
    R. br. | Naziv | Šifra | Od | Do | Sati
    1. | Popravak | R1 | 05. 03. 2026. 08:00 |  | 1,500
    2. | Put | R1 | 05. 03. 2026. 00:00 |  | 0,000
    Reklamacije
    R. br. | Naziv | Šifra | Količina | JM
    1. | Pumpa | C1 | 1,000 | KOM
    Preuzeo:
    Ime i prezime:

    Potpis:"
  `);
});

test.each([
  [300, 8, true],
  [8, 300, true],
  [10, 10, false],
])('a picture of %i × %i dots: is it a signature?', (width, height, expected) => {
  const file = [0x89, 0x50, 0x4e, 0x47, ...Array(12).fill(0), 0, 0, width >> 8, width & 255, 0, 0, height >> 8, height & 255, 0];
  expect(isDrawing(file)).toBe(expected);
});
