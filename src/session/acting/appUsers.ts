import { companyName } from '../user.ts';
import type { AllAppUsersQuery } from './acting.generated.ts';

type AppUser = NonNullable<NonNullable<AllAppUsersQuery['users']>[number]>;

/** The users whose name contains the text, by company, in the order in which the server tells them. */
export function usersByCompany(users: AllAppUsersQuery['users'], text: string) {
  const companies = new Map<string, AppUser[]>();
  for (const user of users ?? []) {
    if (!user || !namesOf(user).some((name) => name?.toLowerCase().includes(text.toLowerCase()))) continue;
    const company = companyName(user) || ' - ';
    companies.set(company, [...(companies.get(company) ?? []), user]);
  }
  return [...companies].map(([company, users]) => ({ company, users }));
}

const namesOf = ({ userName, fullName, firstName, lastName }: AppUser) => [userName, fullName, firstName, lastName];
