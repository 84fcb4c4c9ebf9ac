import type { User } from '../../session/user.ts';
import { type Content, line, title } from '../ticket.ts';

/** The name by which visitors from abroad know the company. */
const englishName = import.meta.env?.VITE_COMPANY_ENGLISH_NAME?.trim();

/** Who issues the tickets of a port: in two languages where the company has a name in both. */
export function issuerHead({ companySettings }: Pick<User, 'companySettings'>): Content {
  const { pantheonCompanyName: name, pantheonCompanyAddress: address, pantheonCompanyPIN: pin } = companySettings ?? {};
  return [
    !!name?.trim() && title(name.trim()),
    !!englishName && title(englishName),
    !!address?.trim() && line(address.trim()),
    !!pin?.trim() && line(`OIB: ${pin.trim()}`),
  ];
}
