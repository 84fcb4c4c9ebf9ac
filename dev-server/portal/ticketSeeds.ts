import { dayAt } from '../core/days.ts';
import type { Seeding } from '../core/domain.ts';
import { png } from '../core/png.ts';
import type { PortalLinkedContactDto, PortalTicketStatus } from '../core/rows.generated.ts';
import type { Store } from '../core/store.ts';
import { onePagePdf } from '../files/onePagePdf.ts';
import { keepUpload } from './portalFiles.ts';
import { addMessage, htmlOf } from './ticketMessages.ts';

/** Željko and Tomislav have no accounts yet; Petra writes for two companies. */
const contacts = [
  { displayName: 'Ana Kovačević', email: 'ana.kovacevic@demo.example', companyName: 'Demo d.o.o.', seesCompany: true },
  { displayName: 'Marko Babić', email: 'marko.babic@demo.example', companyName: 'Demo d.o.o.' },
  { displayName: 'Ivan Horvat', email: 'ivan.horvat@demo.example', companyName: 'Demo d.o.o.' },
  { displayName: 'Petra Novak (Adria nautika)', email: 'petra.novak@demo.example', companyName: 'Adria nautika d.o.o.' },
  { displayName: 'Petra Novak (Zagorje mlin)', email: 'petra.novak@demo.example', companyName: 'Zagorje mlin d.o.o.' },
  { displayName: 'Lucija Šimić', email: 'lucija.simic@kupac.example', companyName: 'Krovovi Perić d.o.o.' },
  { displayName: 'Željko Perić', email: 'zeljko.peric@kupac.example', companyName: 'Krovovi Perić d.o.o.', seesCompany: true },
  { displayName: 'Tomislav Jurić', email: 'tomislav.juric@kupac.example', companyName: 'Krovovi Perić d.o.o.' },
];

interface Conversation {
  contact: string;
  title: string;
  daysAgo: number;
  status: PortalTicketStatus;
  /** The last answer hasn't been read. */
  isNew?: boolean;
  /** By turns: the customer, support, the customer again. */
  texts: string[];
  /** Names of files, by the number of their message. */
  files?: Record<number, string[]>;
}

const conversations: Conversation[] = [
  {
    contact: 'Ana Kovačević',
    title: 'Pisač u prodavaonici ne ispisuje račune',
    daysAgo: 1,
    status: 'WAITING_FOR_CUSTOMER',
    isNew: true,
    texts: [
      'Dobar dan,\n\nod jutros pisač na blagajni u Savskoj ne ispisuje račune. Uređaj javlja da je spojen, ali papir ne izlazi. Šaljem sliku zaslona.',
      'Poštovana gospođo Kovačević,\n\nna slici se vidi da je odabran papir od 80 mm, a u prodavaonici imate pisač od 58 mm. Otvorite Postavke, zatim Pisač, i odaberite 58 mm. U privitku su upute i slika mjesta na kojem se to mijenja.\n\nJavite nam je li pomoglo.',
    ],
    files: { 0: ['Zaslon blagajne.png'], 1: ['Upute za pisač.pdf', 'Širina papira.png'] },
  },
  {
    contact: 'Marko Babić',
    title: 'Skener čita samo dio koda',
    daysAgo: 3,
    status: 'IN_PROGRESS',
    texts: [
      'Na paletama dobavljača Volt skener pročita samo prvih 16 znamenki. Ostali dobavljači rade normalno.',
      'Možete li poslati fotografiju jedne takve naljepnice? Čini se da kod ima dva dijela.',
      'Evo fotografije i zapisa sa skenera.',
    ],
    files: { 2: ['Naljepnica.png', 'skener.log'] },
  },
  {
    contact: 'Ana Kovačević',
    title: 'Novi korisnik za skladište u Splitu',
    daysAgo: 4,
    status: 'IN_PROGRESS',
    texts: [
      'Molim otvorite korisnika za Stipu Marasa. Radit će na prijemu robe u Splitu od prvog u mjesecu, s istim pravima kao Marko Babić.',
    ],
  },
  {
    contact: 'Ivan Horvat',
    title: 'Stare cijene kad nema signala',
    daysAgo: 6,
    status: 'WAITING_FOR_CUSTOMER',
    isNew: true,
    texts: [
      'Na otocima radim bez interneta i aplikacija mi nudi cijene od prošlog tjedna. Kupac je danas tražio popust koji više ne vrijedi.',
      'Šifrarnici se preuzimaju samo kad ih osvježite. Prije polaska na teren otvorite Šifrarnici za rad bez veze i dodirnite Preuzmi sve; traje oko dvije minute.\n\nŽelite li da vas aplikacija na to podsjeti svako jutro?',
    ],
  },
  {
    contact: 'Petra Novak (Adria nautika)',
    title: 'Kupac je odbio e-račun',
    daysAgo: 2,
    status: 'WAITING_FOR_CUSTOMER',
    isNew: true,
    texts: [
      'Marina Borik odbila je e-račun 3500-118 jer nedostaje broj narudžbe. Kako da ga pošaljem ponovno?',
      'Odbijeni račun ne može se ispraviti. Stornirajte ga, a na novom upišite broj narudžbe u polje Dokument 1. Zapis o odbijanju je u privitku.',
    ],
    files: { 1: ['odbijeni-racun.txt'] },
  },
  {
    contact: 'Petra Novak (Zagorje mlin)',
    title: 'Fiskalni certifikat istječe za mjesec dana',
    daysAgo: 9,
    status: 'RESOLVED',
    texts: [
      'Stigla nam je obavijest da certifikat istječe. Moramo li nešto napraviti na blagajnama?',
      'Ne morate. Pošaljite nam novi certifikat kad ga preuzmete, a mi ćemo ga postaviti izvan radnog vremena.',
      'Certifikat smo poslali poštom na USB-u, lozinka ide SMS-om.',
      'Novi certifikat je postavljen i isproban na obje blagajne.',
    ],
  },
  {
    contact: 'Lucija Šimić',
    title: 'Nedostaje dostavnica od petka',
    daysAgo: 2,
    status: 'WAITING_FOR_CUSTOMER',
    isNew: true,
    texts: [
      'Dobar dan, u petak je na gradilište u Sesvetama stigla roba, ali dostavnicu ne mogu naći ni u jednom popisu.',
      'Dostavnica je izdana na staru adresu gradilišta. Prepravili smo je i šaljemo vam je u privitku.\n\nMolimo potvrdite da su količine ispravne.',
    ],
    files: { 1: ['Dostavnica.pdf'] },
  },
  {
    contact: 'Lucija Šimić',
    title: 'Promjena adrese za dostavu',
    daysAgo: 20,
    status: 'RESOLVED',
    texts: [
      'Od ponedjeljka robu primamo na adresi Industrijska cesta 7, Sesvete.',
      'Adresa je promijenjena i vrijedi za sve nove narudžbe.',
    ],
  },
  {
    contact: 'Željko Perić',
    title: 'Ponuda za još tri uređaja',
    daysAgo: 5,
    status: 'IN_PROGRESS',
    texts: ['Trebamo još tri ručna terminala za majstore na terenu. Koliko bi to koštalo mjesečno?'],
  },
];

/** Questions that everybody asks sooner or later. */
const everyday = [
  ['Ne mogu se prijaviti', 'Nakon godišnjeg mi lozinka više ne radi.', 'Poslali smo vam poveznicu za novu lozinku.'],
  ['Artikl se ne vidi u prodaji', 'Artikl sam otvorio jučer, a blagajna ga ne nalazi.', 'Artikl nije bio označen kao aktivan. Sada je.'],
  [
    'Krivi PDV na dostavnici',
    'Na dostavnici za Sloveniju obračunat je PDV.',
    'Kupcu je promijenjen način prodaje. Izdajte novu dostavnicu.',
  ],
  ['Spora aplikacija na starom uređaju', 'Popis artikala otvara se pola minute.', 'Uređaju je nestalo prostora. Obrišite stare slike.'],
  [
    'Potpis se ne vidi na radnom nalogu',
    'Kupac je potpisao, ali na PDF-u nema potpisa.',
    'Ispravljeno je u inačici koja je danas objavljena.',
  ],
  [
    'Zaliha u Rijeci ne odgovara popisu',
    'Program javlja 12 komada, na polici ih je 9.',
    'Tri komada čekaju na nepotvrđenoj međuskladišnici.',
  ],
  ['Dva puta izdan isti račun', 'Veza je pukla i račun sam izdao ponovno.', 'Drugi račun je storniran. Prvi je fiskaliziran i vrijedi.'],
  ['Novi logotip na ispisu', 'Promijenili smo logotip, šaljem ga u privitku.', 'Logotip je zamijenjen na svim ispisima.'],
] as const;

export function seedTickets({ store, random, today }: Seeding) {
  const known = contacts.map((contact, index) => store.insert('PortalLinkedContactDto', { contactId: index + 101, ...contact }));
  const colleagues = known.filter(({ companyName }) => companyName === 'Demo d.o.o.');
  for (let week = 40; week > 0; week--) {
    const [title = '', ...texts] = everyday[week % everyday.length] ?? [];
    const contact = random.pick(colleagues).displayName ?? '';
    seedConversation(store, known, today, { contact, title, texts, status: 'RESOLVED', daysAgo: 14 + week * 7 });
  }
  for (const conversation of conversations.toSorted((one, other) => other.daysAgo - one.daysAgo))
    seedConversation(store, known, today, conversation);
}

function seedConversation(store: Store, known: PortalLinkedContactDto[], today: Date, conversation: Conversation) {
  const { contact, title, daysAgo, status, isNew, texts, files = {} } = conversation;
  const { contactId, companyName } = known.find(({ displayName }) => displayName === contact) ?? {};
  const createdOn = dayAt(today, -daysAgo, 8, 12);
  const { id } = store.insert('PortalTicketSummaryDto', { title, contactId, companyName, contactName: contact, createdOn });
  texts.forEach((text, index) => {
    const isAnswer = index % 2 === 1;
    const authorDisplayName = isAnswer ? supporter : contact;
    const message = {
      authorDisplayName,
      plainText: text,
      safeHtml: htmlOf(text),
      sentOn: dayAt(today, -daysAgo, 8 + index * 2, 12 + index),
    };
    const uploads = (files[index] ?? []).map((name) => ({ ...keepUpload(store, '', name, contentOf(name, title)), isSent: true }));
    const added = addMessage(store, id, { ...message, direction: isAnswer ? 'OUTBOUND' : 'INBOUND' }, uploads);
    if (isAnswer) showPicture(store, id, added.id, message.safeHtml);
    store.insert('PortalMessageOriginalDto', { id: added.id, ...asSent(text, isAnswer, texts[index - 1]) });
  });
  store.update('PortalTicketSummaryDto', { id }, { status });
  if (isNew) return;
  const readers = store.rows('ApplicationUser', { where: { email: contacts.map(({ email }) => email) } });
  store.insertAll(
    'PortalReading',
    readers.map((reader) => ({ ticketId: id, userId: reader.id, readOn: today.toISOString() })),
  );
}

export const supporter = 'Mirela Barić';

/** Support likes to show what it means within the text. */
function showPicture(store: Store, ticketId: number, messageId: number, html: string) {
  const picture = store.row('PortalAttachmentDto', { messageId, contentType: 'image/png' });
  if (!picture) return;
  const image = `<p><img src="/api/portal/attachments/${ticketId}/${picture.id}" alt="${picture.name}"></p>`;
  store.update('PortalMessageDto', { id: messageId }, { safeHtml: html + image });
}

/** The e-mail behind a message: customers write plain text, support signs and quotes. */
function asSent(text: string, isAnswer: boolean, earlier = '') {
  if (!isAnswer) return { plainText: `${text}\n\nPoslano s mobitela` };
  const signature = `<p>Srdačan pozdrav,<br>${supporter}<br>Korisnička podrška, <a href="mailto:podrska@demo.example">podrska@demo.example</a></p>`;
  return { safeHtml: `${htmlOf(text)}${signature}<blockquote>${htmlOf(earlier)}</blockquote>` };
}

function contentOf(name: string, title: string): Uint8Array {
  if (name.endsWith('.png')) return phoneScreen();
  if (name.endsWith('.pdf')) return onePagePdf([name.replace('.pdf', ''), '', title]);
  return Buffer.from(`08:12:04  ${title}\r\n08:12:05  Pokušaj 1 od 3\r\n08:12:09  Pokušaj 2 od 3\r\n08:12:17  Prekinuto\r\n`);
}

/** A phone with an open dialog. */
const phoneScreen = () =>
  png(180, 320, (x, y) => {
    if (y < 36) return [21, 101, 192, 255];
    const isDialog = x > 16 && x < 164 && y > 110 && y < 220;
    if (!isDialog) return [150, 155, 165, 255];
    const isText = x > 30 && x < 150 - (y % 40) && y > 126 && y < 180 && y % 14 < 5;
    const isButton = x > 110 && x < 150 && y > 192 && y < 208;
    return isText ? [70, 75, 85, 255] : isButton ? [21, 101, 192, 255] : [255, 255, 255, 255];
  });
