import { expect, test } from 'vitest';
import { createStore } from 'zustand/vanilla';
import { tokenOf } from '../../../dev-server/core/asking.ts';
import { testCompany } from '../../../dev-server/core/testCompany.ts';
import { connectTo } from '../../server/testing.ts';
import { currentUser, signIn } from '../../session/session.ts';
import { documentTypes } from '../../session/user.ts';
import { saveMove } from '../concluding/concludedKinds.ts';
import type { Draft } from '../drafts/draft.ts';
import { article, draftLine } from '../drafts/testing.ts';
import { countedMeanwhile, findCountedElsewhere } from './countedElsewhere.ts';
import type { OpenDocument } from './openDocument.ts';

const company = testCompany({ articles: 10, customers: 3 });
connectTo(company);

test('who concludes a stocktaking reads what others have counted too since it was opened', async () => {
  await signIn(await tokenOf(company, 'demo'));
  const type = documentTypes(currentUser()).find(({ type: code }) => code === '5000') ?? expect.fail();
  company.store.remove('THeMoveItem', { acKeyNavigation: { acDocType: '5000' } });
  const values = { originPantheonAnNo: 1, quantity: 4, price: 0, rebate1: 0, rebate2: 0, rebate3: 0, packQuantity: 0 };
  const countElsewhere = (pantheonAcIdent: string) => saveMove({ documentType: type.id, items: [{ ...values, pantheonAcIdent }] });
  const items = ['VIJ-0001', 'VIJ-0002', 'VIJ-0003'].map((acIdent) => draftLine(article({ acIdent, acName: 'Vijak' })));
  let draft: Draft = { items };
  const open = () => ({
    type,
    view: createStore(() => ({ countedElsewhere: new Set() })) as unknown as OpenDocument['view'],
    now: () => draft,
    fillIn(change: Parameters<OpenDocument['fillIn']>[0]) {
      draft = { ...draft, ...(typeof change === 'function' ? change(draft) : change) };
    },
  });

  await countElsewhere('VIJ-0001');
  const document = open();
  await findCountedElsewhere(document);
  expect(await countedMeanwhile(document)).toEqual([]);
  await countElsewhere('VIJ-0002');
  expect(await countedMeanwhile(document)).toEqual(['counted_elsewhere_meanwhile']);
  const keptForLater = open();
  await findCountedElsewhere(keptForLater);
  expect(await countedMeanwhile(keptForLater)).toEqual(['counted_elsewhere_meanwhile']);
  expect([...keptForLater.view.getState().countedElsewhere].sort()).toEqual(['VIJ-0001', 'VIJ-0002']);
});
