import { expect, test } from 'vitest';
import { answerOf, signedIn } from '../../../dev-server/core/asking.ts';
import { testCompany } from '../../../dev-server/core/testCompany.ts';
import { readDraft, writeDraft } from '../../documents/drafts/storedDraft.ts';
import { draftOf, stateOf } from '../editor/draft.ts';
import { printableCopy } from '../editor/printableCopy.ts';
import { ofType, state } from '../editor/testing.ts';
import type { WorkOrder } from '../editor/workOrder.ts';
import { EndWorkOrderMutation, GetWorkOrderQuery, StartWorkOrderMutation, UpdateWorkOrderMutation } from '../workOrder.generated.ts';
import { workOrderDraftForm } from '../workOrderDraft.ts';
import type { HeaderEntries } from './fields.ts';
import { endInput, headerEntries, startInput, unsavedEntries, updateInput, withAnswer } from './header.ts';

const company = testCompany();
const ask = await signedIn(company, 'servis');
const { id } = company.store.row('DocumentType', { type: '8100' }) ?? expect.fail();
const type = ofType({ id });
const here = { longitude: 15.97, latitude: 45.8 };

const begun: Required<HeaderEntries> = {
  contact: 'Ana Horvat',
  signatory: 'Ivo Babić',
  acDoc1: 'N-17',
  adDateDoc1: '2026-03-01T00:00:00.000',
  acDoc2: 'U-5',
  adDateDoc2: '2026-03-02T00:00:00.000',
  startingMileage: '120',
  endingMileage: '150',
  acFieldSF: 'RI-1234',
  note: 'Ne pali',
  otherAcWorkers: ['Luka Jurić'],
};
const saved: Required<HeaderEntries> = {
  contact: 'Mate Babić',
  signatory: 'Iva Perić',
  acDoc1: 'N-18',
  adDateDoc1: '2026-03-03T00:00:00.000',
  acDoc2: 'U-6',
  adDateDoc2: '2026-03-04T00:00:00.000',
  startingMileage: '121',
  endingMileage: '151',
  acFieldSF: 'RI-5678',
  note: 'Ne pali hladan',
  otherAcWorkers: ['Šime Lovrić'],
};

test('every field of the header comes back as it was entered: from the draft, the start, a save and the end', async () => {
  const stored = writeDraft(workOrderDraftForm, draftOf(state({ edited: begun }), type));
  const { draft } = readDraft(workOrderDraftForm, { text: stored, isDeletable: 1 });
  const resumed = stateOf(draft ?? expect.fail(), type);
  expect(headerEntries(resumed)).toEqual(begun);

  const data = { ...startInput(resumed, { type, location: here, uID: 'a-draft' }), buyer: { acSubject: 'K00001', anRebate: 0 } };
  const { acKey } = await answerOf<{ acKey: string }>(ask(StartWorkOrderMutation.text, { data, docType: id }));
  const load = () => answerOf<WorkOrder>(ask(GetWorkOrderQuery.text, { acKey }));
  const started = await load();
  expect(unsavedEntries(begun, started)).toEqual({});

  const { otherAcWorkers, ...fields } = saved;
  const changed = { loadedWorkOrder: started, edited: saved };
  expect(unsavedEntries(fields, printableCopy(state(changed)))).toEqual({});
  const answer = await answerOf<Parameters<typeof withAnswer>[1]>(
    ask(UpdateWorkOrderMutation.text, { update: updateInput(changed, type) }),
  );
  expect(unsavedEntries(fields, withAnswer(started, answer))).toEqual({});
  expect(unsavedEntries(saved, await load())).toEqual({});

  const { otherAcWorkers: _, ...last } = begun;
  const end = endInput({ loadedWorkOrder: await load(), edited: last }, here, Uint8Array.of(37));
  await answerOf(ask(EndWorkOrderMutation.text, { data: end }));
  expect(unsavedEntries(last, await load())).toEqual({});
});
