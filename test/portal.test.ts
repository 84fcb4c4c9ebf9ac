import { expect, test } from 'vitest';
import { app, appears, ask, openApp, server, trouble } from './app.ts';

test('a new customer signs in with a code, asks support and reads the answer, and gets nowhere else', async () => {
  const page = await openApp();
  const id = (testId: string) => page.getByTestId(testId);

  await id('portal_sign_in_button').click();
  await id('portal_email_field').fill(' zeljko.peric@kupac.example ');
  await id('portal_sign_in_submit').click();
  await appears(page, 'portal_code_field');
  // The phone ends the app while the customer reads their mail.
  await page.reload();
  await id('portal_code_field').fill('123456');
  await id('portal_sign_in_submit').click();
  await id('portal_consent_checkbox').click();
  await id('portal_consent_create').click();
  await id('portal_new_ticket_button').click();

  // The answer gets lost, and support has the question all the same: once.
  await trouble({ operation: 'PortalCreateTicket', kind: 'lost' });
  await id('portal_new_ticket_subject').fill('Krov');
  await id('portal_new_ticket_text').fill('Curi.\nŠto sada?');
  // Leads to the text, and sends nothing yet.
  await id('portal_new_ticket_subject').press('Enter');
  await id('portal_new_ticket_send').click();
  await id('portal_composer_text').waitFor();
  await id('portal_thread_list').getByText('Što sada?').waitFor();

  // While a reply is on its way, the back key doesn't ask whether to leave it unsent.
  await trouble({ operation: 'PortalReply', kind: 'slow', milliseconds: 1500 });
  await id('portal_composer_text').fill('Samo kad puše.');
  await id('portal_composer_send').click();
  await page.goBack();
  await id('portal_thread_list').getByText('Samo kad puše.').waitFor();
  expect(await id('confirm_yes').count()).toBe(0);

  const code = await ask('mutation { startPortalEmailSignIn(email: "zeljko.peric@kupac.example") { challengeId } }');
  const { challengeId } = code.startPortalEmailSignIn;
  const signIn = await ask(`mutation { verifyPortalEmailCode(challengeId: "${challengeId}", code: "123456") { token } }`);
  const headers = { Authorization: `Bearer ${signIn.verifyPortalEmailCode.token}` };
  const answer = await fetch(`${server}/api/outside/answer`, { method: 'POST', headers });
  const { data } = (await answer.json()) as { data: Record<string, string> };
  await id('back_button').click();
  expect(await page.locator('[data-testid$="_title"]', { hasText: 'Krov' }).count()).toBe(1);
  await page.evaluate((tapped) => new BroadcastChannel('push').postMessage({ tapped }), { ...data, type: 'VamoPhoneUserTask' });
  await page.evaluate((tapped) => new BroadcastChannel('push').postMessage({ tapped }), data);
  await id('portal_thread_list').getByText('Hvala na strpljenju').waitFor();
});

test('signing out of the portal ends on the sign-in page, in every window and without an error', async () => {
  const page = await openApp();
  await page.getByTestId('username_field').fill('podrska');
  await page.getByTestId('password_field').fill('demo');
  await page.getByTestId('login_button').click();
  await appears(page, 'portal_profile_button');
  const second = await page.context().newPage();
  await second.goto(app);
  await appears(second, 'portal_profile_button');

  await page.getByTestId('portal_profile_button').click();
  await page.getByTestId('portal_sign_out').click();
  await page.getByTestId('confirm_yes').click();
  for (const window of [page, second]) {
    await appears(window, 'login_button');
    // What the page before might have asked without anybody signed in would have its answer by now.
    await window.waitForTimeout(1000);
    expect(await window.getByRole('dialog').count()).toBe(0);
  }
});

test('an answer to support that was begun when the session ended is there again after signing in', async () => {
  const page = await openApp();
  const id = (testId: string) => page.getByTestId(testId);
  const signIn = async () => {
    await id('username_field').fill('podrska');
    await id('password_field').fill('demo');
    await id('login_button').click();
  };
  await signIn();
  await page.locator('[data-testid^="portal_ticket_"]').first().click();
  await id('portal_composer_text').fill('Još uvijek curi.');
  await trouble({ operation: 'PortalReply', kind: 'error', message: 'Pokušajte se ponovno prijaviti!' });
  await id('portal_composer_send').click();
  await page.getByRole('button', { name: 'U redu' }).click();
  await signIn();
  await page.getByText(/Nije spremljeno: Odgovor na upit/).waitFor();
  await id('confirm_yes').click();
  await id('portal_composer_send').click();
  await id('portal_thread_list').getByText('Još uvijek curi.').waitFor();
});
