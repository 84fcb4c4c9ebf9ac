import { generateKeyPairSync } from 'node:crypto';
import { png } from '../core/png.ts';
import type { Random } from '../core/random.ts';
import type { ApplicationPacketEnum, CompanySettings } from '../core/rows.generated.ts';

const packets: Record<number, ApplicationPacketEnum[]> = {
  1: ['BUSINESS_ANALYTICS', 'DOCUMENTS', 'WEB_DOCUMENTS', 'VAMO_PHONE_DOCUMENTS_OVERVIEW', 'DMS_NOTIFICATIONS', 'SUPPORT', 'WORK_RECORDS2'],
  2: ['DOCUMENTS'],
  3: ['DOCUMENTS', 'BUSINESS_ANALYTICS'],
};

export const packetRows = Object.entries(packets).flatMap(([companySettingsId, all]) =>
  all.map((packet) => ({ companySettingsId: Number(companySettingsId), packet })),
);

export function companies(random: Random): Partial<CompanySettings>[] {
  const common = { pantheonAnDocKeyLenDocType: 4, pantheonAnDocKeyLenNumber: 7, primaryCurrency: 'EUR', tenant: 'NONE' } as const;
  const pin = random.taxNumber();
  return [
    {
      ...common,
      id: 1,
      pantheonCompanyName: 'Demo d.o.o.',
      pantheonCompanyAddress: 'Slavonska avenija 52, 10000 Zagreb',
      pantheonCompanyPIN: pin,
      pantheonAcCompanyPrtTextA: 'Demo d.o.o.\r\nSlavonska av. 52\r\n10000 Zagreb',
      pantheonAcCompanyPrtTextB: `OIB: ${pin}\r\nIBAN: HR12 1001 0051 8630 0016 0\r\nTel.: +385 1 555 2600`,
      additionalBottomTextOnPrint: 'Hvala na povjerenju!',
      pantheonCompanyImage: logo(160, 3),
      pantheonCompanyVamoPhoneSmallImage: logo(48),
      companyStamp: logo(96),
      // Weighed goods: seven characters name the article, the rest is the quantity and a check digit.
      pantheonAnQtyInCodeLen: 7,
      pantheonAcQtyInCodeCont: 'E',
      connectionName: 'demo',
      testingFiscalisation: false,
      fiscCertPrivateKey: fiscalKey(),
      vamoPhoneEInvoiceEnabled: true,
      eInvoiceIssuerVatRegistered: true,
      companyGS1Prefix: '3850000',
    },
    {
      ...common,
      id: 2,
      pantheonCompanyName: 'Adria nautika d.o.o.',
      pantheonCompanyAddress: 'Obala kneza Branimira 14, 23000 Zadar',
      pantheonCompanyPIN: random.taxNumber(),
      // Its work orders are printed in the older layout.
      connectionName: 'vesk-adria',
    },
    {
      ...common,
      id: 3,
      pantheonCompanyName: 'Zagorje mlin d.o.o.',
      pantheonCompanyAddress: 'Ulica Matije Gupca 27, 49000 Krapina',
      pantheonCompanyPIN: random.taxNumber(),
      connectionName: 'zagorje',
    },
  ];
}

/** Each company that is made gets a key of its own: no key lies in the source. It is short, because every test makes a company. */
const fiscalKey = () =>
  Buffer.from(
    generateKeyPairSync('rsa', {
      modulusLength: 1024,
      publicKeyEncoding: { type: 'spki', format: 'pem' },
      privateKeyEncoding: { type: 'pkcs8', format: 'pem' },
    }).privateKey,
  );

/** A white D on a blue tile with round corners, so many times as wide as it is high. */
function logo(size: number, wide = 1): Uint8Array {
  return png(size * wide, size, (x, y) => {
    const [across, down] = [x / size - wide / 2, y / size - 0.5];
    const corner = Math.hypot(Math.max(Math.abs(across) - wide / 2 + 0.14, 0), Math.max(Math.abs(down) - 0.36, 0));
    if (corner > 0.13) return [0, 0, 0, 0];
    const isLetter = (radius: number, left: number) =>
      across < -0.02 ? across > left && Math.abs(down) < radius : Math.hypot(across + 0.02, down) < radius;
    return isLetter(0.29, -0.24) && !isLetter(0.17, -0.12) ? [255, 255, 255, 255] : [21, 101, 192, 255];
  });
}

/** Hand-written, like a wave. */
export const signature = () =>
  png(180, 60, (x, y) => {
    const line = 30 + 18 * Math.sin(x / 9) * Math.cos(x / 31);
    return Math.abs(y - line) < 1.6 ? [26, 35, 126, 255] : [0, 0, 0, 0];
  });
