import { documentTypes } from './documentTypes.ts';

/** Somebody who works at the sample company. The README of the whole project tells what each of them shows. */
export interface Employee {
  userName: string;
  firstName: string;
  lastName: string;
  email: string;
  /** The number among the ERP's users. */
  erp?: number;
  /** The way of delivery whose documents are theirs to work on. */
  delivery?: string;
  company?: number;
  roles?: string[];
  /** Codes of the document types. */
  types?: string[];
  menu?: 'old' | 'groups' | 'newFlow' | 'v3';
  /** The scanner types what it reads. */
  keyboardScanner?: true;
  alternative?: string;
  accountingFor?: string[];
  permanentToken?: string;
  /** Receipts come on the screen. */
  printsOnScreen?: true;
  /** Prints on A4. */
  hasOfficePrinter?: true;
  accountKind?: 'Portal';
  isDeleted?: boolean;
}

const everything = documentTypes.map(({ type }) => type);

export const employees: Employee[] = [
  {
    userName: 'demo',
    firstName: 'Ana',
    lastName: 'Kovačević',
    email: 'ana.kovacevic@demo.example',
    erp: 1,
    delivery: 'LIN-ZG',
    roles: ['Admin', 'Tester', 'Tenant'],
    types: everything,
    menu: 'v3',
    hasOfficePrinter: true,
    alternative: 'maja',
    accountingFor: ['adria', 'zagorje'],
  },
  {
    userName: 'skladiste',
    firstName: 'Marko',
    lastName: 'Babić',
    email: 'marko.babic@demo.example',
    erp: 3,
    delivery: 'LIN-ZG',
    types: ['0100', '0200', '3300', '3310', '3320', '3330', '3340', '3360', '1000', '2000', '5000', '6000', '8600', '8700', '9010'],
    menu: 'groups',
    keyboardScanner: true,
    permanentToken: '7c1d4a52-3f0e-4b8e-9a57-d2c6e81f0b34',
  },
  {
    userName: 'prodaja',
    firstName: 'Ivan',
    lastName: 'Horvat',
    email: 'ivan.horvat@demo.example',
    erp: 2,
    types: ['0110', '0100', '3000', '3110', '3200', '3300', '3400'],
    menu: 'newFlow',
  },
  {
    userName: 'maja',
    firstName: 'Maja',
    lastName: 'Vuković',
    email: 'maja.vukovic@demo.example',
    erp: 6,
    types: ['0100', '3000', '3100', '3300'],
    menu: 'old',
    printsOnScreen: true,
    alternative: 'maja.teren',
  },
  {
    userName: 'maja.teren',
    firstName: 'Maja',
    lastName: 'Vuković',
    email: 'maja.teren@demo.example',
    erp: 6,
    types: ['0110', '3110', '3200'],
    menu: 'old',
    alternative: 'maja',
  },
  {
    userName: 'servis',
    firstName: 'Luka',
    lastName: 'Jurić',
    email: 'luka.juric@demo.example',
    erp: 5,
    types: ['8000', '8100', '8110', '8200', '8210', '8300', '8400', '2000'],
    menu: 'groups',
  },
  {
    userName: 'knjigovodstvo',
    firstName: 'Petra',
    lastName: 'Novak',
    email: 'petra.novak@demo.example',
    erp: 4,
    types: ['3000', '3400', '3500', '8400', '8500', '9000', '9100', '9300'],
    menu: 'v3',
    accountingFor: ['adria', 'zagorje'],
  },
  {
    userName: 'admin',
    firstName: 'Tea',
    lastName: 'Radić',
    // An address of test accounts: the app counts it as none.
    email: 'test@vamo.example',
    roles: ['Admin', 'Tester'],
    types: ['0100', '3000', '5000'],
    menu: 'groups',
  },
  {
    userName: 'uprava',
    firstName: 'Zvonimir',
    lastName: 'Matić',
    email: 'zvonimir.matic@demo.example',
    roles: ['Tenant'],
    menu: 'groups',
  },
  {
    userName: 'podrska',
    firstName: 'Lucija',
    lastName: 'Šimić',
    email: 'lucija.simic@kupac.example',
    roles: ['Portal'],
    accountKind: 'Portal',
  },
  { userName: 'josip', firstName: 'Josip', lastName: 'Knežević', email: 'josip.knezevic@demo.example', erp: 8, isDeleted: true },
  {
    userName: 'adria',
    firstName: 'Dražen',
    lastName: 'Škoro',
    email: 'ured@adria-nautika.example',
    company: 2,
    types: ['3000', '3350', '3500', '8200', '9000'],
    menu: 'groups',
  },
  {
    userName: 'zagorje',
    firstName: 'Đurđica',
    lastName: 'Benić',
    email: 'ured@zagorje-mlin.example',
    company: 3,
    roles: ['Tenant'],
    types: ['0100', '3000', '3300', '9000'],
    menu: 'groups',
  },
];
