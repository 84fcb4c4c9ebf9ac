/*
 * Takes the three editable texts out of a contact, with '' in place of null, so that two states of
 * them can be compared without their outer blanks.
 */
import type { Contact } from '../../customer.ts';
import { changedTexts } from '../editing/edit.ts';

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

export const isPersonChanged = (start: PersonData, now: PersonData) => Object.keys(changedTexts(start, now)).length > 0;
