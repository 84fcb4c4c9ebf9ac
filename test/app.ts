import { type Browser, type BrowserContextOptions, type Page, chromium as playwright } from 'playwright-core';
import { afterAll, afterEach, beforeAll, expect, inject, type ProvidedContext } from 'vitest';
import type { Fault } from '../dev-server/core/faults.ts';
import { chromium } from '../tools/chromium.ts';
import { patience } from './patience.ts';
import { camera } from './scanners.ts';

/** This worker's own sample company, and the app before it. */
export const { app, server } = inject('companies')[Number(process.env.VITEST_POOL_ID) - 1] as ProvidedContext['companies'][number];

let browser: Browser | undefined;

/** Everything that security policies have kept from the app and from what it shows. A test that expects something here takes it out. */
export const refused: string[] = [];

// Each file of tests begins with a fresh company, whatever those before it have sold.
beforeAll(() => fetch(`${server}/changes`, { method: 'DELETE' }));

afterEach(async () => {
  await fetch(`${server}/faults`, { method: 'DELETE' });
  const contexts = browser?.contexts() ?? [];
  // An answer that a test changes may still be on its way.
  await Promise.all(contexts.flatMap((context) => context.pages()).map((page) => page.unrouteAll({ behavior: 'ignoreErrors' })));
  await Promise.all(contexts.map((context) => context.close()));
  expect(refused.splice(0)).toEqual([]);
});

afterAll(() => browser?.close());

/** A device of its own, with the app open on it. Only with `serviceWorkers: 'allow'` it keeps the app, whose requests no test can stop then. */
export async function openApp(options: BrowserContextOptions = {}, address = app): Promise<Page> {
  const ordinary = { viewport: { width: 360, height: 740 }, locale: 'hr-HR', serviceWorkers: 'block' } as const;
  const { args, ...start } = chromium();
  browser ??= await playwright.launch({ ...start, args: [...args, ...camera, '--enable-features=WebBluetooth'] });
  const context = await browser.newContext({ ...ordinary, ...options });
  context.setDefaultTimeout(patience);
  context.on('console', (message) => message.text().includes('Content Security Policy') && refused.push(message.text()));
  const page = await context.newPage();
  await page.goto(address);
  await appears(page, 'login_button');
  return page;
}

/** Signs in as somebody of the sample company, and waits for the home page. */
export async function signIn(page: Page, userName: string, password = 'demo') {
  await page.getByTestId('username_field').fill(userName);
  await page.getByTestId('password_field').fill(password);
  await page.getByTestId('login_button').click();
  await appears(page, 'home_page_title-title');
}

/** Signs out from the settings. */
export async function signOut(page: Page) {
  await page.getByTestId('settings_button').click();
  await page.getByTestId('signout_button').click();
  await page.getByTestId('confirm_yes').click();
  await appears(page, 'login_button');
}

export const appears = (page: Page, testId: string) => page.getByTestId(testId).waitFor();

export const reads = async (page: Page, testId: string, text: string | RegExp) =>
  expect.poll(() => page.getByTestId(testId).textContent()).toMatch(text);

/** The next time that the app asks for this, there is trouble. */
export async function trouble(fault: Fault) {
  await fetch(`${server}/faults`, { method: 'POST', body: JSON.stringify(fault) });
}

/** The server's answer to this operation arrives changed. */
export const change = (page: Page, operation: string, changed: (data: never) => void) =>
  page.route('**/graphql', async (route) => {
    if (route.request().postDataJSON().operationName !== operation) return route.fallback();
    const response = await route.fetch();
    const json = await response.json();
    changed(json.data as never);
    await route.fulfill({ response, json });
  });

/** How many of them the server still has in store. */
export const troublesToCome = async (): Promise<number> => (await fetch(`${server}/faults`)).json();

/** The answer of the company's server to somebody with this token, or to anybody. */
export async function ask(query: string, token?: string) {
  const headers = { 'Content-Type': 'application/json', ...(token && { Authorization: `Bearer ${token}` }) };
  const response = await fetch(`${server}/graphql`, { method: 'POST', headers, body: JSON.stringify({ query }) });
  return (await response.json()).data;
}

export const tokenOf = async (userName: string): Promise<string> =>
  (await ask(`mutation { login(loginModel: { userNameOrEmail: "${userName}", password: "demo" }) }`)).login;

/** The answer of the company's server to a user. */
export const askServer = async (query: string, userName = 'demo') => ask(query, await tokenOf(userName));
