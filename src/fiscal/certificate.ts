import { dprint } from '../reports/log.ts';
import { rawQuery } from '../server/handled.ts';
import { inTime } from '../server/inTime.ts';
import type { DocumentType, User } from '../session/user.ts';
import { preferences } from '../storage/small/preferences.ts';
import { isDate, readDateTime } from '../text/dates.ts';
import { byKey } from '../text/texts.ts';
import { FiscalizationCertificateGateInfoQuery } from './fiscal.generated.ts';
import { missingForFiscalBills } from './missingForBills.ts';

/** What speaks against a bill that is signed here, told before anybody pays. */
export async function signingProblem(type: DocumentType, user: User | undefined): Promise<string | undefined> {
  const missing = missingForFiscalBills(type, user, { needsCertificate: true });
  const isWholePin = user?.pantheonUser?.pantheonPIN?.length === 11;
  return missing || !isWholePin ? byKey(missing ?? 'user_oib_not_set') : certificateProblem(user);
}

/** A customer is waiting. */
const patience = 3000;

/**
 * What speaks against bills that need the company's fiscal certificate; nothing when they can be made. The server knows best. When it can't be
 * asked, the end that it told the last time decides, so that an expired certificate holds back bills without a connection too.
 */
export async function certificateProblem(user: User | undefined, now = () => new Date()): Promise<string | undefined> {
  const key = ownerKey(user);
  const remembered = preferences.get('fiscal_cert_not_after_utc') ?? {};
  try {
    const asked = rawQuery(FiscalizationCertificateGateInfoQuery);
    const answer = await inTime(asked, patience);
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
  return `Fiskalni certifikat je istekao (${day}). Kreiranje dokumenta nije moguće dok se certifikat ne obnovi.`;
}
