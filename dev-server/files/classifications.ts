import type { TMnSetClassification, TMnSetClassificationMetaDatum } from '../core/rows.generated.ts';

/** A classification, with the fields that it gives a document. */
interface Classification extends Partial<TMnSetClassification> {
  anQid: number;
  acDocType: string;
  fields: Field[];
}

type Field = Partial<TMnSetClassificationMetaDatum>;

const text = (acVarName: string, acDisplayName: string, more: Field = {}): Field => ({
  acVarName,
  acDisplayName,
  acSetterDataType: 'ftString',
  acVisible: 'T',
  acMandatory: 'F',
  acDefaultValue: '',
  ...more,
});
const mandatory = { acMandatory: 'T' };
const hidden = { acVisible: 'F' };
const date = { acSetterDataType: 'ftDate' };
const amount = { acSetterDataType: 'ftCurrency' };
const count = { acSetterDataType: 'ftInteger' };
const mark = { acSetterDataType: 'ftBoolean', acDefaultValue: 'F' };
const person = { acSetter: 'ltUser' };
const group = { acSetter: 'ltUserGroupName' };

const partner = text('acSubject', 'Subjekt', { acDocumentFieldSync: 'acSubject', acHint: 'Šifra subjekta' });
const paid = text('acPaid', 'Plaćeno', mark);

const invoice = [
  partner,
  text('acDoc1', 'Broj računa', { ...mandatory, acHint: 'Kako piše na računu, na primjer 125/1/1' }),
  text('adDateDoc1', 'Datum računa', { ...date, ...mandatory, acDocumentFieldSync: 'adDate' }),
  text('adDateDue', 'Datum dospijeća', { ...date, acDocumentFieldSync: 'adDateDue' }),
  text('anXMLTotal', 'Ukupno s PDV-om', amount),
];

/** Each step belongs to a person or a group, who may leave a note. */
const approval = (...steps: Field[]) => [
  text('anSourceUserOrGroup', 'Pokrenuo', { ...person, ...hidden }),
  text('anCurrentGroupOrUserIndex', 'Trenutni korak', { ...count, ...hidden, acDefaultValue: '0' }),
  ...steps.flatMap((step, index) => [
    text(`anUserGroup${index + 1}`, `${index + 1}. potvrđuje`, step),
    text(`acUserGroup${index + 1}Note`, `Napomena ${index + 1}. koraka`),
  ]),
];

export const unclassified = 1;

export const classifications: Classification[] = [
  {
    anQid: unclassified,
    acType: 'NERAZVRSTANO',
    acTypeDesc: 'Još nije razvrstano',
    acDocKind: 'N',
    acDocType: '9100',
    acNote: 'Pošta, skenirani dokumenti i e-računi novih dobavljača',
    fields: [...invoice.map((field) => ({ ...field, acMandatory: 'F' })), text('acPaid', 'Plaćeno', { ...mark, ...hidden })],
  },
  {
    anQid: 2,
    acType: 'URA_ROBA',
    acTypeDesc: 'Ulazni račun za robu',
    acDocKind: 'R',
    acDocType: '9000',
    fields: [
      ...invoice,
      paid,
      text('acOrder', 'Naša narudžba'),
      ...approval({ ...group, acDefaultValue: 'NAB' }, { ...person, acDefaultValue: '4' }),
    ],
  },
  {
    anQid: 3,
    acType: 'URA_USLUGE',
    acTypeDesc: 'Ulazni račun za usluge',
    acDocKind: 'R',
    acDocType: '9000',
    fields: [
      ...invoice,
      paid,
      text('acCostDrv', 'Nositelj troška', { acSetter: 'ltCostDrv' }),
      ...approval({ ...group, acDefaultValue: 'RAC' }),
    ],
  },
  {
    anQid: 4,
    acType: 'URA_OPREMA',
    acTypeDesc: 'Ulazni račun za osnovna sredstva',
    acDocKind: 'R',
    acDocType: '9000',
    acNote: 'Stari obrazac s vlastitom oznakom plaćanja',
    fields: [
      ...invoice,
      text('abPaid', 'Plaćeno', mark),
      ...approval({ ...person, acDefaultValue: '1' }, { ...group, acDefaultValue: 'RAC' }),
    ],
  },
  {
    anQid: 5,
    acType: 'OSTALO',
    acTypeDesc: 'Ostali dokumenti',
    acDocKind: 'O',
    acDocType: '9300',
    fields: [partner, text('acDescription', 'Opis'), text('adDateDoc1', 'Datum dokumenta', { ...date, acDocumentFieldSync: 'adDate' })],
  },
  {
    anQid: 6,
    acType: 'UGOVOR',
    acTypeDesc: 'Ugovor s dobavljačem',
    acDocKind: 'U',
    acDocType: '9300',
    fields: [
      partner,
      text('acDoc1', 'Broj ugovora', mandatory),
      text('adDateDoc1', 'Sklopljen', { ...date, ...mandatory, acDocumentFieldSync: 'adDate' }),
      text('adDateDue', 'Vrijedi do', { ...date, acDocumentFieldSync: 'adDateDue' }),
      text('anContractValue', 'Godišnja vrijednost', amount),
      text('anNoticeDays', 'Otkazni rok u danima', { ...count, acDefaultValue: '30' }),
      text('acAutoRenewal', 'Produljuje se sam', mark),
      text('anResponsible', 'Odgovorna osoba', { ...person, ...mandatory }),
    ],
  },
  {
    anQid: 7,
    acType: 'OTPREMNICA',
    acTypeDesc: 'Otpremnica dobavljača',
    acDocKind: 'O',
    acDocType: '9300',
    fields: [
      partner,
      text('acDoc1', 'Broj otpremnice', mandatory),
      text('adDateDoc1', 'Datum', { ...date, acDocumentFieldSync: 'adDate' }),
      text('anPackages', 'Broj paketa', count),
      text('acDamaged', 'Ima oštećenja', mark),
    ],
  },
  {
    anQid: 8,
    acType: 'CJENIK',
    acTypeDesc: 'Cjenik dobavljača',
    acDocKind: 'C',
    acDocType: '9300',
    fields: [partner, text('adDateDoc1', 'Vrijedi od', { ...date, ...mandatory, acDocumentFieldSync: 'adDate' })],
  },
  {
    anQid: 9,
    acType: 'KUPAC_UGOVOR',
    acTypeDesc: 'Ugovor s kupcem',
    acDocKind: 'U',
    acDocType: '9200',
    fields: [
      partner,
      text('acDoc1', 'Broj ugovora', mandatory),
      text('adDateDue', 'Vrijedi do', { ...date, acDocumentFieldSync: 'adDateDue' }),
      text('anRebate', 'Ugovoreni rabat', amount),
    ],
  },
  {
    anQid: 10,
    acType: 'KUPAC_REKLAMACIJA',
    acTypeDesc: 'Reklamacija kupca',
    acDocKind: 'K',
    acDocType: '9200',
    fields: [
      partner,
      text('acDoc1', 'Broj našeg računa', mandatory),
      text('acReason', 'Razlog'),
      text('anValue', 'Vrijednost robe', amount),
      text('anResponsible', 'Rješava', group),
    ],
  },
];
