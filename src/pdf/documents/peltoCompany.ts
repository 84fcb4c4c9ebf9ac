// Details that one company wants on its invoices, which have a layout of their own. These are made up, for the sample company.

export const emailAddress = 'racuni@demo.example';
export const webAddress = 'www.demo.example';

export const bankAccounts = [
  { bank: 'Prva banka', iban: 'HR1210010051863000160', bic: 'PRVAHR2X' },
  { bank: 'Druga banka', iban: 'HR3323600001101234565', bic: 'DRUGHR2X' },
  { bank: 'Treća banka', iban: 'HR6524020061100123458', bic: 'TRECHR2X' },
];

/** The mark of the agency that rates the company's credit. */
export const ratingLogo = `<svg xmlns="http://www.w3.org/2000/svg" width="90" height="90" viewBox="0 0 90 90">
  <circle cx="45" cy="45" r="42" fill="none" stroke="#01aded" stroke-width="4"/>
  <path d="M14 58 26 32l12 26M19 49h14M33 58l12-26 12 26M38 49h14M52 58l12-26 12 26M57 49h14" fill="none" stroke="#01aded" stroke-width="4"/>
</svg>`;

/** The marks of those whose goods the company sells. */
export const partnersLogo = `<svg xmlns="http://www.w3.org/2000/svg" width="340" height="30" viewBox="0 0 340 30">
  <path d="M10 25 25 5l15 20zM100 5h20v20h-20zM130 5h20v20h-20zM230 15a10 10 0 1 0 20 0 10 10 0 1 0-20 0M300 25V5l25 20V5" fill="none" stroke="#666" stroke-width="3"/>
</svg>`;
