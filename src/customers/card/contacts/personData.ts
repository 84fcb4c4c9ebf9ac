import type { Contact } from '../../customer.ts';

/** The data of a customer's employee that can be changed. */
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
