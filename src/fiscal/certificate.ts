import { dprint } from '../reports/log.ts';
import { rawQuery } from '../server/handled.ts';
import { inTime } from '../server/inTime.ts';
import { customersPatience } from '../server/silence.ts';
import type { DocumentType, User } from '../session/user.ts';
import { preferences } from '../storage/small/preferences.ts';
import { isDate, readDateTime } from '../text/dates.ts';
import { byKey } from '../text/texts.ts';
import { FiscalizationCertificateGateInfoQuery } from './fiscal.generated.ts';
import { missingForFiscalBills } from './missingForBills.ts';

/** The reason why a bill can't be signed on this device, told before anybody pays; nothing when it can. */
export async function signingProblem(type: DocumentType, user: User | undefined): Promise<string | undefined> {
  const missing = missingForFiscalBills(type, user, { needsCertificate: true });
  const isWholePin = user?.pantheonUser?.pantheonPIN?.length === 11;
  return missing || !isWholePin ? byKey(missing ?? 'user_oib_not_set') : certificateProblem(user);
}

/**
 * The reason why the company's fiscal certificate can't be used; nothing when it can. The server knows best. While it can't be asked, the date of
 * expiry that it told the last time decides, so that an expired certificate holds back bills without a connection too.
 */
export async function certificateProblem(user: User | undefined, now = () => new Date()): Promise<string | undefined> {
  const key = ownerKey(user);
  const remembered = preferences.get('fiscal_cert_not_after_utc') ?? {};
  try {
    const asked = rawQuery(FiscalizationCertificateGateInfoQuery);
    const answer = await inTime(asked, customersPatience);
    if (!answer) throw new Error('No answer in time');
    const info = answer.fiscalizationCertificateGateInfo;
    const end = info?.notAfterUtc;
    if (end) preferences.set('fiscal_cert_not_after_utc', { ...remembered, [key]: end });
    return info?.error?.trim() || expired(end, now());
  } catch (error) {
    dprint('Fiscal certificate gate check failed', error);
    return expired(remembered[key], now());
  }
}

/** Each company has a certificate of its own, and a person can work for several. */
const ownerKey = (user: User | undefined) =>
  [user?.id, user?.companySettings?.connectionName?.trim().toLowerCase(), user?.companySettings?.pantheonCompanyPIN?.trim()]
    .map((part) => part || '-')
    .join('_');

function expired(end: string | null | undefined, now: Date): string | undefined {
  if (!end || !isDate(end) || readDateTime(end) >= now) return;
  const day = readDateTime(end).toISOString().slice(0, 10);
  return byKey('fiscal_certificate_expired_x', day);
}
