import { dayAt } from '../core/days.ts';
import type { Seeding } from '../core/domain.ts';
import type { MobileSettings } from '../core/rows.generated.ts';
import type { Store } from '../core/store.ts';
import { erpUsers } from '../customers/customerSeeds.ts';
import { companies, packetRows, signature } from './company.ts';
import { documentTypes, labels, links, pairs } from './documentTypes.ts';
import { hashOf } from './passwords.ts';
import { type Employee, employees } from './users.ts';

export function seedSession({ store, random, today }: Seeding) {
  store.insertAll('CompanySettings', companies(random));
  store.insertAll('ApplicationPacket', packetRows);
  store.insert('VamoPhoneAdditionalReportData', { companySettingsId: 1, ...gasReport });
  store.insertAll('LabelDefinition', labels.sheets);
  store.insertAll('LabelComposition', labels.compositions);
  const roles = ['Admin', 'Tester', 'Tenant', 'Portal'];
  store.insertAll(
    'ApplicationRole',
    roles.map((name) => ({ name })),
  );

  const ids = new Map(employees.map(({ userName }) => [userName, random.uuid()]));
  employees.forEach((employee, index) => {
    const id = ids.get(employee.userName) ?? '';
    const { userName, firstName, lastName, email, company = 1, menu, alternative, accountingFor } = employee;
    store.insert('ApplicationUser', {
      id,
      userName,
      firstName,
      lastName,
      email,
      companySettingsId: company,
      fullName: `${firstName} ${lastName}`,
      emailConfirmed: index % 3 !== 2,
      passwordHash: hashOf(id, 'demo'),
      permanentToken: employee.permanentToken,
      accountKind: employee.accountKind,
      isDeleted: employee.isDeleted,
      useNewDocumentFlow: menu === 'newFlow',
      alternativeUserId: alternative && ids.get(alternative),
      accountingForUserIds: accountingFor?.map((other) => ids.get(other) ?? ''),
      culture: 'hr-HR',
      language: 'hr',
      timeZone: 'Europe/Zagreb',
      lastDevice: random.pick(['Sunmi V2s', 'iMin D4', 'Samsung Galaxy A54', 'Zebra TC26']),
      lastLogin: dayAt(today, -random.between(0, 20), 7, random.between(0, 59)),
      lastTokenRefresh: dayAt(today, -random.between(0, 20), 8),
    });
    store.insertAll(
      'ApplicationUserRole',
      (employee.roles ?? []).map((name) => ({ userId: id, name })),
    );
    if (menu) store.insert('MobileSettings', { userId: id, ...settingsOf(employee) });
    seedErpUser(store, id, employee, random.taxNumber());
    seedDocumentTypes(store, id, employee, index * 100);
  });
  // Ana also looks after Maja's customers.
  store.insert('UserArbitrarySetting', { userId: ids.get('demo'), alsoIncludeThisPantheonUserOfflineCodebooks: 6 });
}

/** Nobody has chosen a language, so each device speaks its own. */
const settingsOf = ({ menu, printsOnScreen, hasOfficePrinter, keyboardScanner }: Employee): Partial<MobileSettings> => ({
  useOnlyShortcuts: menu !== 'old',
  mobileMenuV3: menu === 'v3',
  useKeyboardBarcodeScanner: keyboardScanner,
  ...(printsOnScreen && printer),
  ...(hasOfficePrinter && { a4PrinterURL: JSON.stringify({ url: 'ipp://ured.demo.example/ipp', name: 'ured', model: 'Pisač u uredu' }) }),
});

function seedErpUser(store: Store, userId: string, { erp, delivery: pantheonAcDelivery }: Employee, pantheonPIN: string) {
  const user = erpUsers.find(({ anUserId }) => anUserId === erp);
  if (!user) return;
  const pantheonAcWorker = `${user.acName} ${user.acSurname}`;
  store.insert('PantheonUser', {
    userId,
    pantheonPIN,
    pantheonAcWorker,
    pantheonAcDelivery,
    pantheonAcName: pantheonAcWorker,
    pantheonAcUserId: user.acUserId,
    pantheonAnUserId: user.anUserId,
    pantheonSignature: signature(),
    encodedUserId: Buffer.from(user.acUserId).toString('base64'),
  });
}

/** The user's own copies of the company's document types, with numbers that no other user has, and the ways from one type to another. */
function seedDocumentTypes(store: Store, userId: string, { types = [] }: Employee, start: number) {
  const own = documentTypes.filter(({ type }) => types.includes(type));
  const ids = new Map(own.map(({ type }, index) => [type, start + index + 1]));
  const idsOf = (codes: readonly string[]) => codes.flatMap((code) => ids.get(code) ?? []);

  const rights = { create: true, read: true, update: true, delete: true, bluetoothPrintCopiesNumber: 1, quantityDecimalPlaces: 2 };
  store.insertAll(
    'DocumentType',
    own.map(({ fields: _, ...type }) => ({ ...rights, ...type, userId, id: ids.get(type.type) })),
  );
  store.insertAll(
    'DocumentTypeArbitraryField',
    own.flatMap(({ type, fields = [] }) => fields.map((field, order) => ({ ...field, order, documentTypeId: ids.get(type) }))),
  );
  store.insertAll(
    'LabelDefinitionLocation',
    idsOf(['3000', '3100', '5000']).flatMap((documentTypeId) =>
      labels.sheets.map(({ id }) => ({ documentTypeId, labelDefinitionId: id, labelCompositionName: labels.compositions[0]?.name })),
    ),
  );

  for (const [functionality, all] of [['PICKING', pairs.PICKING] as const, ['COPY', pairs.COPY] as const])
    for (const [from, to, settings] of all) {
      const [fromId, toId] = [ids.get(from), ids.get(to)];
      if (fromId && toId)
        store.insert('DocumentTypePair', {
          userId,
          functionality,
          fromId,
          toId,
          showNumberOfUnlinkedDocuments: functionality === 'PICKING',
          ...settings,
        });
    }
  for (const { functionality, from, to } of links) {
    const [linkFromIds, linkToIds] = [idsOf(from), idsOf(to)];
    if (linkFromIds.length && linkToIds.length) store.insert('DocumentTypeLink', { userId, functionality, linkFromIds, linkToIds });
  }
}

/** As the app's settings keep it. */
const printer = {
  bluetoothPrinterType: 'BluetoothMode.Screen',
  bluetoothPrinterAddress: 'ISPIS_NA_EKRAN',
  bluetoothPrinterName: 'Ispis na zaslon',
  bluetoothPrinterPaperWidth: 58,
};

/** The form that a technician fills in for a gas device. */
const gasReport = {
  reportTitle: 'Zapisnik o ispitivanju plinskog uređaja',
  reportUserSignsTheDocument: true,
  reportUserSignatureText: 'Ovlašteni serviser',
  jsonSchema: JSON.stringify({
    type: 'object',
    title: 'Zapisnik o ispitivanju plinskog uređaja',
    required: ['device', 'pressure'],
    properties: {
      device: { type: 'string', title: 'Uređaj', default: '[item.acName], serijski broj [item.acSerialNo]' },
      pressure: { type: 'number', title: 'Tlak', description: 'mbar' },
      tight: { type: 'boolean', title: 'Instalacija je nepropusna' },
      flue: {
        title: 'Dimnjak',
        required: ['draught'],
        properties: {
          draught: { type: 'string', title: 'Vuča', enum: ['dobra', 'slaba', 'nema je'] },
          height: { type: 'integer', title: 'Visina', description: 'm' },
        },
      },
      remark: { type: 'string', title: 'Napomena' },
      law: { type: 'string', title: 'Propis', default: 'Pravilnik o plinskim uređajima' },
    },
  }),
  uISchema: JSON.stringify({ remark: { 'ui:widget': 'textarea' }, law: { 'ui:pdfonly': true } }),
};
