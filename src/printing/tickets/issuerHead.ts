import type { User } from '../../session/user.ts';
import { whereabouts } from '../papers/whereabouts.ts';
import { type Content, line, title } from '../ticket.ts';

/** The name by which visitors from abroad know the company. */
const englishName = import.meta.env?.VITE_COMPANY_ENGLISH_NAME?.trim();

/** Who issues a ticket: in two languages where the company has a name in both. */
export function issuerHead({ companySettings }: Pick<User, 'companySettings'>): Content {
  const name = companySettings?.pantheonCompanyName?.trim();
  return [name && title(name), !!englishName && title(englishName), whereabouts(companySettings).map((text) => line(text))];
}
