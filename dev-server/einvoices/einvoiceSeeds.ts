import { dayAt } from '../core/days.ts';
import type { Seeding } from '../core/domain.ts';
import type { EInvoiceDispatchDto } from '../core/rows.generated.ts';
import { progress } from './dispatches.ts';

const { COMPLETED: sent, PROCESSING: underWay } = progress;
const returned = {
  state: 'NEEDS_ATTENTION',
  stage: 'PROVIDER_EXCHANGE',
  exchange: 'DEFINITIVELY_NOT_ACCEPTED',
  fiscalization: 'UNKNOWN',
  reasonCode: 'BUYER_NOT_REGISTERED',
} as const;

export function seedEInvoices({ store, random, today }: Seeding) {
  const invoices = store.rows('THeMove', {
    where: { acDocType: '3000', acReceiverNavigation: { acWayOfSale: 'Z' } },
    order: { acKey: 'DESC' },
  });
  const origin = { originApplicationUserId: store.row('ApplicationUser', { userName: 'demo' })?.id, originCompanySettingsId: 1 };
  store.insertAll(
    'EInvoiceDispatchDto',
    invoices.map(({ acKey, acPhoneUID, adTimeIns }, index): Partial<EInvoiceDispatchDto> => {
      const stands = index < 2 ? underWay : random.percent(4) ? returned : sent;
      const issuedAt = adTimeIns ?? dayAt(today, 0);
      return {
        dispatchId: random.uuid(),
        documentUid: acPhoneUID ?? '',
        acKey,
        ...origin,
        ...stands,
        createdAt: issuedAt,
        updatedAt: issuedAt,
        issuedAt,
        firstFailureAt: stands === returned ? issuedAt : null,
        fiscalizedAt: stands === sent ? issuedAt : null,
      };
    }),
  );

  const company = { imeFirme: 'Demo d.o.o.', oibfirme: store.row('THeSetSubj', { acSubject: 'DEMO' })?.acPin };
  const suppliers = store.rows('THeSetSubj', { where: { acSupplier: 'T' } });
  store.insertAll('VaMerdownloadReport', [
    { ...company, acReportType: 'IRA', acReportStatus: 'NoChange' },
    { ...company, acReportType: 'GENERIC', acReportStatus: 'Info', tipDokumenta: 'Opomena', subjekt: suppliers[0]?.acName2 },
  ]);
}
