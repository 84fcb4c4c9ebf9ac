import { expect, test } from 'vitest';
import { answerOf, signedIn } from '../core/asking.ts';
import { testCompany } from '../core/testCompany.ts';

const server = testCompany({ customers: 10 });
const { store } = server;
const ask = await signedIn(server, 'demo');

const add = async (acSubject: string, acSkis = '') =>
  ask('mutation ($add: AddSubjectDtoInput!) { addSubject(add: $add) { acSubject } }', {
    add: { acSubject, acSkis, acName2: 'Nova gradnja', acBuyer: 'T' },
  });

test('new customers get the next code of their type, and a code is given only once', async () => {
  await add('KOVAČ');
  const added = [await add(''), await add(''), await add('', 'GR')];
  expect(added.map(({ data }) => data?.addSubject)).toEqual([{ acSubject: 'K00014' }, { acSubject: 'K00015' }, { acSubject: 'GR00001' }]);
  expect((await add('k00014')).errors?.[0]).toMatchObject({
    message: 'Partner sa šifrom k00014 već postoji.',
    extensions: { UserHandlable: true },
  });
});

test("a customer's e-mail is the first of the company itself among their contacts", async () => {
  const save = (acEmail: string) =>
    ask('mutation ($update: UpdateSubjectDtoInput!) { updateSubject(update: $update) { anDaysForPayment } }', {
      update: { acSubject: 'K00001', acEmail },
    });
  const before = store.row('THeSetSubj', { acSubject: 'K00001' })?.anDaysForPayment;
  await save('prvi@nova.example');
  expect((await save('drugi@nova.example')).data).toEqual({ updateSubject: { anDaysForPayment: before } });
  const kept = store.rows('THeSetSubjContactAddress', { where: { acSubject: 'K00001', anNo: 0, acType: 'E' } });
  expect(kept.map(({ acPhone }) => acPhone)).toEqual(['drugi@nova.example']);
});

test('the first e-mail address of a customer without contacts is there when they are asked for', async () => {
  await ask('mutation { updateSubject(update: { acSubject: "GOTOVINA", acEmail: "blagajna@demo.example" }) { acSubject } }');
  const contacts =
    '{ singleTHeSetSubj(where: { acSubject: { eq: "GOTOVINA" } }) { tHeSetSubjContactAcSubjectNavigations { anNo tHeSetSubjContactAddresses { acPhone } } } }';
  expect(await answerOf(ask(contacts))).toEqual({
    tHeSetSubjContactAcSubjectNavigations: [{ anNo: 0, tHeSetSubjContactAddresses: [{ acPhone: 'blagajna@demo.example' }] }],
  });
});

test('a clerk sees their own customers, and those whose payer is one of them', async () => {
  store.update('THeSetSubj', {}, { anClerk: 1 });
  store.update('THeSetSubj', { acSubject: 'K00002' }, { anClerk: 6, acPayer: 'K00002' });
  store.update('THeSetSubj', { acSubject: 'K00003' }, { acPayer: 'K00002' });
  const own = ask('{ tHeSetSubjPagedParametrizedDto(dto: { anClerk: 6, acBuyer: "T", acSupplier: "" }) { nodes { acSubject } } }');
  const { nodes } = await answerOf<{ nodes: { acSubject: string }[] }>(own);
  expect(nodes.map(({ acSubject }) => acSubject).sort()).toEqual(['K00002', 'K00003']);
});

test('a removed contact takes its addresses along; users of the ERP and the company itself stay', async () => {
  const { anQid, anNo } = store.insert('THeSetSubjContact', { acSubject: 'K00004', anNo: 9, acSurname: 'Marić' });
  store.insert('THeSetSubjContactAddress', { acSubject: 'K00004', anNo, acType: '5', acPhone: '091' });
  const remove = (id = 0) => answerOf(ask(`mutation { deleteTHeSetSubjContact(anQId: ${id}) }`));
  const user = store.row('THeSetSubjContact', { acUserId: 'AKO' });
  const company = store.row('THeSetSubjContact', { acSubject: 'K00004', anNo: 0 });
  expect([await remove(anQid), await remove(user?.anQid), await remove(company?.anQid)]).toEqual([true, false, false]);
  expect(store.count('THeSetSubjContactAddress', { where: { acSubject: 'K00004', anNo } })).toBe(0);
});
