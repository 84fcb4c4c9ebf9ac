import { readFileSync } from 'node:fs';
import { parcelPicture } from '../articles/parcelPicture.ts';
import { dayAt } from '../core/days.ts';
import type { Seeding } from '../core/domain.ts';
import { jpeg } from '../core/jpeg.ts';
import type { THeSetSubj } from '../core/rows.generated.ts';
import { zip } from '../core/zip.ts';
import { say } from './approval.ts';
import { classifications } from './classifications.ts';
import { keepFile } from './documentFiles.ts';
import { enterDocument } from './filing.ts';
import { excelFile, wordFile } from './officeFiles.ts';
import { onePagePdf } from './onePagePdf.ts';

interface Paper {
  /** Its classification. */
  kind: string;
  /** How many days ago it came. */
  age: number;
  title: string;
  partner?: THeSetSubj;
  note?: string;
  values?: Record<string, string>;
  files: Record<string, string | Uint8Array>;
  /** The note that somebody wrote. */
  said?: string;
}

/** Contracts, price lists, delivery notes, complaints, and mail that nobody has looked at yet. */
export function seedPapers({ store, random, today }: Seeding, suppliers: THeSetSubj[], buyers: THeSetSubj[]) {
  const year = today.getFullYear();
  const photo = parcelPicture('VIJ', jpeg);
  const picture = parcelPicture('ALE');

  const ofSuppliers = suppliers.flatMap((supplier, index) => [
    contract(supplier, index),
    priceList(supplier, index),
    deliveryNote(supplier, index),
  ]);
  const ofBuyers = buyers.slice(0, 16).map((buyer, index) => (index % 2 ? rebateContract(buyer, index) : complaint(buyer, index)));
  for (const paper of [...ofSuppliers, ...ofBuyers, ...mail(), drawings()].sort((a, b) => b.age - a.age)) enter(paper);

  function contract(partner: THeSetSubj, index: number): Paper {
    const acDoc1 = `U-${index + 1}/${year}`;
    const title = `Ugovor o dobavi ${acDoc1}`;
    const terms = [
      `Demo d.o.o. i ${partner.acName2} sklapaju ovaj ugovor.`,
      'Dobavljač isporučuje robu u roku od tri radna dana.',
      `Rok plaćanja je ${partner.anDaysForPayment} dana.`,
      'Ugovor se otkazuje pisanim putem.',
    ];
    const values = {
      acDoc1,
      adDateDue: day(200 + index * 20),
      anContractValue: String(12000 + index * 3500),
      anResponsible: index % 2 ? '4' : '1',
      acAutoRenewal: index % 3 ? 'T' : 'F',
    };
    const files = { 'Ugovor.docx': wordFile(title, terms), 'Ugovor, potpisan.pdf': onePagePdf([title, '', ...terms]) };
    return { kind: 'UGOVOR', partner, age: 170 - index * 9, title, values, files, said: 'Potpisani primjerak je u arhivi.' };
  }

  function priceList(partner: THeSetSubj, index: number): Paper {
    const goods = store.rows('THeSetItem', { where: { acSupplier: partner.acSubject }, first: 30 });
    const prices = goods.map(({ acIdent, acName, acUm, anRtPrice }) => [acIdent ?? '', acName ?? '', acUm ?? '', anRtPrice]);
    const table = [['Šifra', 'Naziv', 'JM', 'Cijena'], ...prices];
    const files: Paper['files'] =
      index % 3 === 2 ? { 'Cjenik.csv': table.map((row) => row.join(';')).join('\r\n') } : { 'Cjenik.xlsx': excelFile('Cjenik', table) };
    return { kind: 'CJENIK', partner, age: 90 - index * 8, title: `Cjenik ${partner.acName2}`, files };
  }

  function deliveryNote(partner: THeSetSubj, index: number): Paper {
    const acDoc1 = String(8100 + index);
    const title = `Otpremnica ${acDoc1}`;
    const parcels = random.between(1, 12);
    const isDamaged = index % 4 === 1;
    const files = {
      'Otpremnica.pdf': onePagePdf([title, `${partner.acName2}`, `Paketa: ${parcels}`]),
      'Pošiljka.json': JSON.stringify({ pošiljka: `HR${51000 + index}`, paketa: parcels, stanje: 'Isporučeno' }, null, 2),
      ...(isDamaged && { 'Oštećeni paket.jpg': photo }),
    };
    const values = { acDoc1, anPackages: String(parcels), acDamaged: isDamaged ? 'T' : 'F' };
    const said = isDamaged ? 'Jedan paket je oštećen, dobavljač je obaviješten.' : undefined;
    return { kind: 'OTPREMNICA', partner, age: 40 - index * 4, title, values, files, said };
  }

  function rebateContract(partner: THeSetSubj, index: number): Paper {
    const anRebate = String(5 + index);
    const title = `Ugovor o rabatu, ${partner.acName2}`;
    const values = { acDoc1: `K-${index}/${year}`, adDateDue: day(120 + index), anRebate };
    const files = { 'Ugovor o rabatu.pdf': onePagePdf([title, `Rabat na sav asortiman: ${anRebate} %`]) };
    return { kind: 'KUPAC_UGOVOR', partner, age: 150 - index * 5, title, values, files };
  }

  function complaint(partner: THeSetSubj, index: number): Paper {
    const reason = random.pick(['Boja se razlikuje od naručene.', 'Bušilica se ne pali.', 'U pakiranju nedostaje deset komada.']);
    const values = {
      acDoc1: `${random.between(100, 900)}/VP1/1`,
      acReason: reason,
      anValue: String(random.money(10, 400)),
      anResponsible: index % 4 ? 'SER' : 'KOM',
    };
    const files = {
      'E-poruka.html': `<!doctype html>\n<html lang="hr"><meta charset="utf-8"><p>Poštovani,</p><p>${reason}</p><p>${partner.acName2}</p></html>\n`,
      'Fotografija.png': picture,
      'Zapisnik.txt': `Zapisnik o reklamaciji\n\nKupac: ${partner.acName2}\nRazlog: ${reason}\nRoba je vraćena u skladište.\n`,
    };
    const title = `Reklamacija, ${partner.acName2}`;
    return { kind: 'KUPAC_REKLAMACIJA', partner, age: 60 - index * 3, title, note: reason, values, files, said: 'Kupac čeka odgovor.' };
  }

  function mail(): Paper[] {
    const titles = ['Obavijest o promjeni adrese', 'Račun za vodu', 'Ponuda za čišćenje', 'Rješenje o komunalnoj naknadi'];
    return titles.map((title, index) => {
      const files = { [`Skenirano ${index + 1}.pdf`]: onePagePdf([title, 'Zaprimljeno poštom.']) };
      return { kind: 'NERAZVRSTANO', age: 4 - index, title, files };
    });
  }

  function drawings(): Paper {
    const files = {
      'Mjere.zip': zip({ 'Mjere.txt': 'Širina 270 cm, dubina 60 cm, visina 240 cm.\n' }),
      'Polica.jpg': photo,
      'Izvješće.pptx': readFileSync(new URL('../../src/office/samples/izvjesce.pptx', import.meta.url)),
      // From a program that writes windows-1250: "Čelične police za skladište, duž zida".
      'Popis.txt': Buffer.from('\xC8eli\xE8ne police za skladi\x9Ate, du\x9E zida\r\n', 'latin1'),
    };
    return { kind: 'OSTALO', age: 20, title: 'Nacrti police za skladište', files };
  }

  function enter({ kind, age, title, partner, note = '', values, files, said }: Paper) {
    const classification = classifications.find(({ acType }) => acType === kind);
    if (!classification) throw new Error(`No classification ${kind}`);
    const hand = { store, me: random.pick([1, 4]), at: dayAt(today, -age, 11) };
    const all = { acSubject: partner?.acSubject ?? '', adDateDoc1: day(-age), ...values };
    const metadata = Object.entries(all).map(([key, value]) => ({ key, value }));
    const document = enterDocument(hand, classification, { title, note, metadata });
    for (const [acFileName, content] of Object.entries(files))
      keepFile(hand, { anDocumentQid: document.anQid, acFileName, content: Buffer.from(content) });
    if (said) say(hand, document, [said]);
  }

  /** As metadata write it: 20260131. */
  function day(later: number) {
    return new Date(dayAt(today, later, 12)).toLocaleDateString('sv').replaceAll('-', '');
  }
}
