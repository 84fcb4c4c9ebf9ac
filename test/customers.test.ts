/*
 * Walks through the app in a browser while the server is asked directly for what it really holds.
 * The first test reads a customer before and after an edit and compares the two answers whole,
 * then adds a customer and looks for it in the list. Blocked, slowed and failing requests decide
 * in both tests what may be shown.
 */
import { expect, test } from 'vitest';
import { appears, askServer, openApp, reads, signIn, trouble } from './app.ts';

const customer = `{ singleTHeSetSubj(where: { acSubject: { eq: "K00001" } }) {
  acName2 acPhone anDaysForPayment acAddress acPost acPayer acPayMethod anClerk acWayOfSale
  tHeSetSubjContactAcSubjectNavigations { anNo tHeSetSubjContactAddresses { acType acPhone } }
} }`;

test('with the codebooks on the device, a name is changed and nothing else, and who was just added is in the list', async () => {
  const { singleTHeSetSubj: before } = await askServer(customer);
  const page = await openApp();
  const tap = (testId: string) => page.getByTestId(testId).last().click();
  await signIn(page, 'demo');
  await tap('settings_button');
  await tap('settings_codebooks');
  await page.getByText('Preuzmi sve').click();
  await page.getByText(/^Svi šifrarnici su preuzeti/).waitFor();
  await page.reload();
  await page
    .getByTestId('document-type-button-8600')
    .getByTestId(/Subjects$/)
    .click();
  await page.getByTestId('picker-search-field').fill('K00001');
  await appears(page, 'customer-K00001');
  // With every request broken off, the card can only be filled from the codebooks on the device,
  // while editing has to stop with a message about the server.
  await page.route('**/graphql', (request) => request.abort());
  await tap('customer-K00001');
  await reads(page, 'customer_card', before.acName2);
  await tap('customer_overview_edit_button');
  await page.getByText(/Podaci se mijenjaju na poslužitelju/).waitFor();
  await page.getByText('U redu').last().click();
  await page.unroute('**/graphql');

  await tap('customer_overview_edit_button');
  await page.getByTestId('customer_name').fill('Krovovi Kvarner d.o.o.');
  // The delay keeps the save under way when the user goes back. With a quick answer the form could
  // be closed already, and the missing question would prove nothing.
  await trouble({ operation: 'UpdateSubject', kind: 'slow', milliseconds: 1500 });
  await tap('customer_overview_save_button');
  await page.goBack();
  await appears(page, 'customer_overview_edit_button');
  expect(await page.getByTestId('confirm_yes').count(), 'asked whether to discard what is being saved').toBe(0);
  // Spreading the earlier answer makes any other changed field fail the test too.
  expect(await askServer(customer)).toEqual({ singleTHeSetSubj: { ...before, acName2: 'Krovovi Kvarner d.o.o.' } });
  await page.goBack();
  await reads(page, 'customer-K00001', /Krovovi Kvarner/);

  await page.getByLabel('Dodaj kupca').click();
  await page.getByLabel('Šifra', { exact: true }).fill('NOVI');
  // Beside the dialog, as people do who put the keyboard away.
  await page.mouse.click(180, 8);
  await page.getByText('Spremi').last().click();
  await appears(page, 'customer_overview_edit_button');
  // The new customer must reach the list without another answer from the server.
  await page.route('**/graphql', (request) => request.abort());
  await page.goBack();
  await appears(page, 'customer-NOVI');
  expect(await page.getByTestId('picker-search-field').inputValue()).toBe('NOVI');
});

test('in the analysis, figures that could not be renewed don’t pass for new ones', async () => {
  const page = await openApp();
  await signIn(page, 'demo');
  await page.getByText('Analiza', { exact: true }).click();
  await appears(page, 'analysis-money');
  await page.goBack();
  // The first visit succeeded, so there are older figures to show. The second must show them
  // together with the error.
  await trouble({ operation: 'AnalysisMainPageQuery', kind: 'error', message: 'Baza je zauzeta' });
  await page.getByText('Analiza', { exact: true }).click();
  await page.getByText('Baza je zauzeta').waitFor();
  await appears(page, 'analysis-money');
});
