import type { CompanySettings, DocumentType, User } from '../session/user.ts';
import { truthy } from '../text/strings.ts';
import type { TextKey } from '../text/texts.ts';

type Billing = Pick<DocumentType, 'functionality' | 'sendB2BAsEInvoice' | 'pantheonDirection' | 'acFiscalDevice' | 'acWorkPlace'>;

/** Invoices that may become e-invoices: only when one is concluded does the server say whether it needs the fiscal certificate. */
export const defersCertificate = (type: Billing, company: CompanySettings | null | undefined): boolean =>
  type.functionality === 'INVOICES' && !!type.sendB2BAsEInvoice && !!company?.vamoPhoneEInvoiceEnabled && type.pantheonDirection === 'OUT';

/** The first setting that fiscal bills need and that the company or the user lacks. */
export function missingForFiscalBills(
  type: Billing,
  user: User | undefined,
  { needsCertificate = !defersCertificate(type, user?.companySettings) } = {},
): TextKey | undefined {
  const company = user?.companySettings;
  if (!truthy(company?.pantheonCompanyPIN)) return 'company_oib_not_set';
  if (needsCertificate && !company?.fiscCertPrivateKey?.length) return 'fiscal_certificate_not_set';
  if (!truthy(type.acFiscalDevice)) return 'fiscal_device_number_not_set';
  if (!truthy(type.acWorkPlace)) return 'workplace_not_set';
  if (!truthy(user?.pantheonUser?.pantheonPIN)) return 'user_oib_not_set';
}
