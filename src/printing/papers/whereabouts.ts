import type { CompanySettings } from '../../session/user.ts';
import { truthy } from '../../text/strings.ts';

/** A company's address and tax number, as far as they are known. */
export function whereabouts(company: CompanySettings | null | undefined) {
  const pin = company?.pantheonCompanyPIN?.trim();
  return [company?.pantheonCompanyAddress?.trim(), pin && `OIB: ${pin}`].filter(truthy);
}
