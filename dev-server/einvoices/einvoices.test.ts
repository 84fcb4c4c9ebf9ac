import { createHash } from 'node:crypto';
import { expect, test } from 'vitest';
import { answerOf, fetchAs, signedIn } from '../core/asking.ts';
import { testCompany } from '../core/testCompany.ts';

const server = testCompany();
const { store } = server;
const ask = await signedIn(server, 'demo');
const userId = store.row('ApplicationUser', { userName: 'demo' })?.id;
const idOf = (type: string) => store.row('DocumentType', { userId, type })?.id;
const uID = 'f2';

const create = (changes = {}) => {
  const origin = { originApplicationUserId: userId, originCompanySettingsId: 1, expectedEInvoiceRoute: 'F2' };
  const dto = { uID, documentType: idOf('3000'), pantheonReceiverAcSubject: 'K00001', items: [], ...origin, ...changes };
  const text = 'mutation ($dto: CreateGenericDocumentFromAnotherDtoInput) { createMoveFromAnotherDocument(dto: $dto) { acKey } }';
  return answerOf<{ acKey: string } | null>(ask(text, { dto }));
};
const dispatch = () =>
  answerOf(ask(`{ eInvoiceDispatchByDocumentUid(documentUid: "${uID}") { dispatchId state acKey reasonCode } }`)) as Promise<{
    dispatchId: string;
    state: string;
    acKey: string | null;
    reasonCode: string | null;
  }>;
const halt = (at?: string, because?: string) =>
  fetchAs(server, undefined, '/dispatches', { method: 'PUT', body: JSON.stringify({ at, because }) });

async function sendPdf(changes = {}, asked = ask) {
  const { dispatchId } = await dispatch();
  const content = Buffer.from('%PDF-1.4');
  const pdf = {
    byteLength: content.length,
    sha256: createHash('sha256').update(content).digest('hex'),
    contentBase64: content.toString('base64'),
  };
  const input = { dispatchId, documentUid: uID, originApplicationUserId: userId, originCompanySettingsId: 1, ...pdf, ...changes };
  const text = 'mutation ($input: SaveEInvoicePdfArtifactInput!) { saveEInvoicePdfArtifact(input: $input) { dispatch { state } } }';
  return answerOf<{ dispatch: { state: string } }>(asked(text, { input }));
}

test.each([
  ['3000', { acWayOfSale: 'Z', acPin: '12345678903' }, 'F2'],
  ['3000', { acWayOfSale: 'E' }, 'LEGACY_MANUAL'],
  ['3000', { acWayOfSale: 'K' }, 'F1'],
  ['3100', { acWayOfSale: 'Z', acPin: '12345678903' }, 'F1'],
  ['3400', { acWayOfSale: 'E' }, 'NOT_APPLICABLE'],
])('a %s for %j takes the route %s', async (type, buyer, route) => {
  store.update('THeSetSubj', { acSubject: 'K00001' }, buyer);
  const input = {
    documentTypeId: idOf(type),
    buyerCode: 'K00001',
    updateExisting: false,
    originCompanySettingsId: 1,
    eInvoiceContractVersion: 1,
  };
  const asked = ask('query ($input: EInvoicePreflightInput!) { eInvoicePreflight(input: $input) { route } }', { input });
  expect(await answerOf(asked)).toEqual({ route });
});

test('an invoice waits to be booked, gets its PDF, waits for the exchange and is issued', async () => {
  await halt('AWAITING_COMMIT');
  expect([await create(), await create()]).toEqual([null, null]);
  expect(await dispatch()).toMatchObject({ state: 'AWAITING_COMMIT', acKey: null });

  await halt('PROCESSING');
  const [move, ...others] = store.rows('THeMove', { where: { acPhoneUID: uID } });
  expect(others).toEqual([]);
  expect(await dispatch()).toMatchObject({ state: 'AWAITING_PDF', acKey: move?.acKey });
  expect(await sendPdf()).toEqual({ dispatch: { state: 'PROCESSING' } });

  await halt();
  expect(await dispatch()).toMatchObject({ state: 'COMPLETED' });
});

test('an invoice that is not issued is not booked, and can be tried again', async () => {
  await halt('NOT_ISSUED', 'BUYER_BLOCKED');
  expect(await create()).toBeNull();
  expect(await dispatch()).toMatchObject({ state: 'NOT_ISSUED', reasonCode: 'BUYER_BLOCKED', acKey: null });
  await halt();
  const move = await create();
  expect(await dispatch()).toMatchObject({ state: 'AWAITING_PDF', acKey: move?.acKey, reasonCode: null });
});

test('only who sent the invoice sends its PDF, and it must arrive whole', async () => {
  await expect(create({ originApplicationUserId: 'other' })).rejects.toThrow();
  await create();
  await expect(sendPdf({ originCompanySettingsId: 2 })).rejects.toThrow();
  await expect(sendPdf({ sha256: '0'.repeat(64) })).rejects.toThrow();
  await expect(sendPdf({ documentUid: 'other' })).rejects.toThrow();
  await expect(sendPdf({}, await signedIn(server, 'prodaja'))).rejects.toThrow();
  expect(await sendPdf()).toEqual({ dispatch: { state: 'COMPLETED' } });
});

test('each signed copy that is to be mailed counts, and whether it is there can be asked', async () => {
  const { acKey } = (await create({ documentType: idOf('3020') })) ?? {};
  const copy = () => answerOf(ask(`{ signedDocument(acKey: "${acKey}") }`));
  const mails = async () => (await fetchAs(server, undefined, `/outbound-emails?acKey=${acKey}`)).json();
  expect([await copy(), await mails()]).toEqual([null, []]);
  await ask(`mutation { saveSignedDocumentWithPages(ackey: "${acKey}", content: [37], sendByCompanyOutboundEmail: true) }`);
  expect([await copy(), await mails()]).toMatchObject([[37], [{ acKey }]]);
});
