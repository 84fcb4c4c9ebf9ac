import { expect, test } from 'vitest';
import { customer } from '../../documents/drafts/testing.ts';
import type { DocumentType } from '../../session/user.ts';
import { printableCopy } from './printableCopy.ts';
import { loadedWorkOrder, ofType, state } from './testing.ts';
import { missingWork, stageOf, tabsOf } from './workOrder.ts';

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

test('before its end a work order needs some work, where any can be entered', () => {
  expect(missingWork(loadedWorkOrder(), ofType({ hideWorkOrderMaterials: true }))).toEqual([
    'genitive_service',
    'genitive_work_specification',
  ]);
  expect(missingWork(loadedWorkOrder(), ofType(allHidden))).toBeUndefined();
});

test('what is typed is printed, and a party is filled in only as a whole', () => {
  const saved = loadedWorkOrder({ acIssuer: 'K1', acNote: 'saved', acContactPrsn: 'Iva', receiverName: 'Adria d.o.o.' });
  const chosen = customer({ acSubject: 'K2', acName2: 'Zagorje d.o.o.', acPin: '123', acAddress: 'Ulica 1' });
  const edited = { contact: 'Ana ', note: ' ', adDateDoc1: '2026-03-05T00:00:00.000' };
  const printed = printableCopy(state({ loadedWorkOrder: saved, edited, selectedBuyer: chosen, selectedCustomer: chosen }));
  expect(printed.workMove).toMatchObject({ acIssuer: 'K1', acNote: 'saved', acContactPrsn: 'Ana', adDateDoc1: edited.adDateDoc1 });
  expect(printed.workMove).toMatchObject({ customerName: 'Zagorje d.o.o.', customerPIN: '123', receiverName: 'Adria d.o.o.' });
  expect(printed.workMove).not.toHaveProperty('receiverPIN');
});
