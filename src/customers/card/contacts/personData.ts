import type { Contact } from '../../customer.ts';

/** What can be changed of somebody who works at a customer's. */
export interface PersonData {
  acName: string;
  acSurname: string;
  acFunction: string;
}

export const personData = ({ acName, acSurname, acFunction }: Contact): PersonData => ({
  acName: acName ?? '',
  acSurname: acSurname ?? '',
  acFunction: acFunction ?? '',
});

export const isPersonChanged = (start: PersonData, now: PersonData) =>
  (['acName', 'acSurname', 'acFunction'] as const).some((name) => start[name].trim() !== now[name].trim());
