/*
 * Gathers what identifies the sender of a card request, or answers a refusal for the first thing
 * that is missing.
 */
import { device } from '../device/device.ts';
import { currentUser } from '../session/session.ts';
import type { Refusal } from '../text/refusal.ts';

/** Who asks the card terminal. */
export interface Merchant {
  taxNumber: string;
  packageName: string;
  /** The identifier of this device. */
  identifier: string;
}

export async function merchant(): Promise<Merchant | Refusal> {
  const taxNumber = currentUser()?.companySettings?.pantheonCompanyPIN;
  // The defaults stand in for undefined only. A blank package name passes through and is refused
  // below.
  const { identifier = 'unknown', packageName = location.hostname } = await device.about();
  if (!taxNumber) return { refusal: 'merchant_tax_number_missing' };
  return packageName.trim() ? { taxNumber, packageName, identifier } : { refusal: 'app_package_name_missing' };
}
