import { expect, test } from 'vitest';
import { customer } from '../../documents/drafts/testing.ts';
import type { DocumentType, User } from '../../session/user.ts';
import { printableCopy } from './printableCopy.ts';
import { loadedHeader, loadedWorkOrder, ofType, state } from './testing.ts';
import { canUnlockWorkOrder, type LineTab, lineRights, stageOf, tabsOf, type WorkOrderHeader } from './workOrder.ts';

const ended = '2026-03-05T10:00:00Z';

test.each([
  ['new', {}],
  ['opening', { acKey: '1' }],
  ['started', { acKey: '1', loadedWorkOrder: loadedWorkOrder() }],
  ['ended', { acKey: '1', loadedWorkOrder: loadedWorkOrder({ adFieldDA: ended }) }],
])('a work order is %s', (stage, values) => expect(stageOf(values)).toBe(stage));

const allHidden = {
  hideWorkOrderSpecications: true,
  hideWorkOrderReception: true,
  hideWorkOrderReclamations: true,
  hideWorkOrderMaterials: true,
  hideWorkOrderImages: true,
  hideWorkOrderServices: true,
};

test.each<[string, Partial<DocumentType>, string]>([
  ['all', { functionality: 'BASE_WORK_ORDERS' }, 'header reception specification service material reclamations images'],
  ['no devices where only the work is done', {}, 'header specification service material images'],
  [
    'what the document type leaves',
    { functionality: 'WORK_ORDERS_RECEPTION', hideWorkOrderServices: true, hideWorkOrderImages: true },
    'header reception specification material reclamations',
  ],
  ['the header in any case', { functionality: 'BASE_WORK_ORDERS', ...allHidden }, 'header'],
])('it shows %s', (_, settings, shown) => expect(tabsOf(ofType(settings)).join(' ')).toBe(shown));

const started = { adTimeIns: '2026-03-05T08:00:00Z', anClerk: 5 };
const viewer = (anUserId: number | null, showOnlyWOWhereCurrentUserSpecExists: boolean | null = true) => ({
  type: { showOnlyWOWhereCurrentUserSpecExists },
  user: { pantheonUser: { pantheonAnUserId: anUserId } } as User,
});

test.each<[string, LineTab, Partial<WorkOrderHeader>, ReturnType<typeof viewer>, string]>([
  ['his own work order', 'service', started, viewer(5), 'add change delete'],
  ['a colleague’s', 'service', started, viewer(7), ''],
  ['a colleague’s, where everybody may', 'service', started, viewer(7, null), 'add change delete'],
  ['a colleague’s, his own work', 'specification', started, viewer(7), 'add change delete'],
  ['a colleague’s, what was claimed', 'reclamations', started, viewer(7), 'change delete'],
  ['nobody’s, as nobody', 'service', { ...started, anClerk: null }, viewer(null), 'add change delete'],
  ['one that the ERP has taken over', 'material', { ...started, acVerifyStatus: '5' }, viewer(5), 'change delete'],
  ['one that has ended', 'specification', { ...started, adFieldDA: ended }, viewer(5), ''],
])('on %s (%s) he may: %o', (_, tab, header, who, expected) => {
  const rights = Object.entries(lineRights(tab, loadedHeader(header), who));
  expect(rights.flatMap(([right, isGiven]) => (isGiven ? right : [])).join(' ')).toBe(expected);
});

test.each<[string | null, string | null, boolean, boolean]>([
  ['a', 'a', true, true],
  [' a ', 'a', true, true],
  ['a', 'A', true, false],
  ['a', 'a', false, false],
  ['p', 'p', true, false],
  ['P', 'P', true, false],
  ['AB', 'AB', true, false],
  ['', '', true, false],
  [null, null, true, false],
])('from %o a work order in %o (ended: %o) is unlocked: %o', (unlockable, status, isEnded, expected) =>
  expect(canUnlockWorkOrder({ unlockable, status, isEnded })).toBe(expected),
);

test('what is typed is printed, and a party is filled in only as a whole', () => {
  const saved = loadedWorkOrder({ acIssuer: 'K1', acNote: 'saved', acContactPrsn: 'Iva', receiverName: 'Adria d.o.o.' });
  const chosen = customer({ acSubject: 'K2', acName2: 'Zagorje d.o.o.', acPin: '123', acAddress: 'Ulica 1' });
  const edited = { contact: 'Ana ', note: ' ', adDateDoc1: '2026-03-05T00:00:00.000' };
  const printed = printableCopy(state({ loadedWorkOrder: saved, edited, selectedBuyer: chosen, selectedCustomer: chosen }));
  expect(printed.workMove).toMatchObject({ acIssuer: 'K1', acNote: 'saved', acContactPrsn: 'Ana', adDateDoc1: edited.adDateDoc1 });
  expect(printed.workMove).toMatchObject({ customerName: 'Zagorje d.o.o.', customerPIN: '123', receiverName: 'Adria d.o.o.' });
  expect(printed.workMove).not.toHaveProperty('receiverPIN');
});
