/*
 * Plays out what happens when two people change the same contact. A colleague writes straight into
 * the store, then the user acts through the save functions with the person and number from before
 * that change. Each case compares what the store holds afterwards and which message appeared.
 * `person` and `number` are filled anew before each case, and the helpers read them only when
 * called, so they have to stay functions.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { tokenOf } from '../../../../dev-server/core/asking.ts';
import { testCompany } from '../../../../dev-server/core/testCompany.ts';
import { connectTo } from '../../../server/testing.ts';
import { signIn } from '../../../session/session.ts';
import { showError } from '../../../ui/dialogs/messages.tsx';
import type { Contact, ContactAddress } from '../../customer.ts';
import { addressData, deleteAddress, deletePerson, saveAddress, saveNewAddress, savePerson } from './saveContact.ts';

vi.mock('../../../ui/dialogs/messages.tsx', () => ({ showError: vi.fn() }));

const company = testCompany();
const { store } = company;
connectTo(company);
await signIn(await tokenOf(company, 'maja'));

const acSubject = 'K00001';
const ana = { acName: 'Ana', acSurname: 'Novak', acFunction: 'Nabava' };
const work = { acType: '1', acPhone: '01 555', acNote: 'Ured' };
/** As the user sees them on the card. */
let person: Contact;
let number: ContactAddress;

beforeEach(() => {
  // Forgets the messages of the previous case, which would otherwise count in the comparison of
  // calls.
  vi.clearAllMocks();
  const { anQid, anNo } = store.insert('THeSetSubjContact', { acSubject, anNo: 9, ...ana });
  const address = store.insert('THeSetSubjContactAddress', { acSubject, anNo, ...work });
  person = { acSubject, anQid, anNo, ...ana } as Contact;
  number = { acSubject, anQid: address.anQid, ...work };
});

/** The person and their numbers, as the server has them. */
const kept = () => {
  // The person is looked up by anQid but the numbers by anNo. A successor who takes over anNo 9
  // therefore doesn't show up as the person, while a number wrongly added to that successor would
  // show up.
  const found = store.row('THeSetSubjContact', { anQid: person.anQid });
  const numbers = store.rows('THeSetSubjContactAddress', { where: { acSubject, anNo: 9 } });
  return [
    found && [found.acName, found.acSurname, found.acFunction].join(' '),
    ...numbers.map(({ acPhone, acNote }) => `${acPhone} ${acNote}`),
  ];
};

const colleague = {
  entersAnotherNumber: () => store.update('THeSetSubjContactAddress', { anQid: number.anQid }, { acPhone: '099 777' }),
  deletesTheNumber: () => store.remove('THeSetSubjContactAddress', { anQid: number.anQid }),
  marriesHer: () => store.update('THeSetSubjContact', { anQid: person.anQid }, { acSurname: 'Marić' }),
  /** Somebody new gets the number of the entry that has become free. */
  replacesThePerson() {
    store.insert('THeSetSubjContact', { acSubject, anNo: 9, acName: 'Ivo' });
    store.remove('THeSetSubjContact', { anQid: person.anQid });
    store.remove('THeSetSubjContactAddress', { anQid: number.anQid });
  },
};

const user = {
  // Only the note differs from what was shown, so a phone that the colleague has set to '099 777'
  // has to survive the save.
  changesTheNote: () => saveAddress(acSubject, person.anQid, number, { ...addressData(number), acNote: 'Do podne' }),
  deletesTheNumber: () => deleteAddress(acSubject, person.anQid, number),
  addsANumber: () => saveNewAddress(acSubject, person, { acType: '5', acPhone: '091', acNote: '' }),
  changesTheFunction: () => savePerson(acSubject, person.anQid, ana, { ...ana, acFunction: 'Uprava' }),
  deletesThePerson: () => deletePerson(acSubject, person.anQid),
};

// Without a fourth entry, no message may appear. In 'marriesHer' with 'changesTheFunction', only
// 'Uprava' differs from the start, so it is laid over the latest record and gives 'Ana Marić
// Uprava'. A lone undefined means that the person is gone and no number is left under anNo 9.
test.each<[keyof typeof colleague, keyof typeof user, (string | undefined)[], told?: string]>([
  ['entersAnotherNumber', 'changesTheNote', ['Ana Novak Nabava', '099 777 Do podne']],
  ['entersAnotherNumber', 'deletesTheNumber', ['Ana Novak Nabava', '099 777 Ured'], 'contact_has_changed'],
  ['deletesTheNumber', 'changesTheNote', ['Ana Novak Nabava'], 'contact_is_gone'],
  ['deletesTheNumber', 'deletesTheNumber', ['Ana Novak Nabava'], 'contact_is_gone'],
  ['marriesHer', 'changesTheFunction', ['Ana Marić Uprava', '01 555 Ured']],
  ['marriesHer', 'deletesThePerson', [undefined]],
  ['replacesThePerson', 'changesTheFunction', [undefined]],
  ['replacesThePerson', 'deletesThePerson', [undefined], 'contact_is_gone'],
  ['replacesThePerson', 'addsANumber', [undefined]],
])('a colleague %s, and then the user %s', async (before, act, expected, told) => {
  colleague[before]();
  // True doesn't mean that something was saved: it also comes back when the record was gone or the
  // deletion was refused.
  expect(await user[act]()).toBe(true);
  expect(kept()).toEqual(expected);
  expect(vi.mocked(showError).mock.calls).toEqual(told ? [[told]] : []);
});
