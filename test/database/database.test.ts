// The worst that can happen is a lost draft. Here the browser dies in bad moments, and whatever the app was told to be saved must be there.
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { databaseOnDevice } from './browser.ts';

declare global {
  /** On the page: notes in the test what the app was told to be saved. */
  function noteSaved(user: string, key: string, number: number): Promise<void>;
}

/**
 * One device serves all tests and its profile outlives each browser, so drafts of earlier tests
 * are still there in later ones. Each test ends its browser before the next starts on the same
 * profile.
 */
let device: Awaited<ReturnType<typeof databaseOnDevice>>;
/** By user and key, the number of the newest text that was saved. */
const diary: Record<string, Record<string, number>> = { ana: {}, ivo: {} };

beforeAll(async () => {
  device = await databaseOnDevice();
});
afterAll(() => device.end());

/** Kills the browser some milliseconds after this many texts were saved. */
async function killWhile(work: () => Promise<void>, saves: number, milliseconds: number) {
  const { page, kill } = await device.start();
  let count = 0;
  await new Promise<void>((isTime, failed) => {
    const note = (user: string, key: string, number: number) => {
      // The page calls this only after putText has resolved, so the diary never holds more than
      // the app has promised.
      diary[user] = { ...diary[user], [key]: number };
      // Equality starts the timer once, though saves go on arriving until the browser dies.
      if (++count === saves) setTimeout(isTime, milliseconds);
    };
    // The function has to be on the page before the work starts, which calls it. The work isn't
    // expected to finish: the timer ends the wait, and an error that comes first fails the test.
    page
      .exposeFunction('noteSaved', note)
      .then(() => page.evaluate(work))
      .catch(failed);
  });
  await kill();
}

/** Each file is sound and has its user's texts; the very last one may have arrived without the app hearing of it. */
async function expectNothingLost(page: Page) {
  for (const [user, saved] of Object.entries(diary)) {
    // The user is handed over as an argument because a function sent to the page can't see the
    // variables of the test.
    const found = await page.evaluate(async (user) => {
      const data = await database.openLocalData(user);
      const [check] = await database.run(data, 'pragma integrity_check');
      const drafts = await database.drafts(data);
      await data.close();
      // Both writers put the number first in the text, so "40 line line" and "40" both give 40.
      return { check, numbers: Object.fromEntries(Object.entries(drafts).map(([key, text]) => [key, Number.parseInt(text, 10)])) };
    }, user);
    expect(found.check).toEqual({ integrityCheck: 'ok' });
    // Keys begin with their user, so a key left over here is a text that went into the other
    // user's file.
    expect(Object.keys(found.numbers).filter((key) => !key.startsWith(user))).toEqual([]);
    // A later number is fine: the diary may say 21 for a key whose text 41 was written just before
    // the browser died.
    for (const [key, number] of Object.entries(saved)) expect(found.numbers[key], key).toBeGreaterThanOrEqual(number);
  }
}

async function writeDrafts() {
  const data = await database.openLocalData('ana');
  const start = Date.now();
  for (let number = 1; ; number++) {
    // Twenty keys are used in turn, so 1 and 21 share one. By the fortieth save each has been
    // written twice, which covers new texts as well as replaced ones.
    const key = `ana ${start} ${number % 20}`;
    await database.putText(data.db, { context: 'generic_documents', key }, `${number} ${'line '.repeat(2000)}`);
    await noteSaved('ana', key, number);
  }
}

async function changeUsers() {
  const start = Date.now();
  for (let number = 1; ; number++) {
    // Three saves are ivo 1, ana 1 and ivo 2, so the browser dies 30 milliseconds after the last
    // of these, around the closing of one file and the opening of the next.
    for (const user of ['ivo', 'ana']) {
      const data = await database.openLocalData(user);
      const key = `${user} ${start}`;
      await database.putText(data.db, { context: 'generic_documents', key }, String(number));
      await noteSaved(user, key, number);
      await data.close();
    }
  }
}

/** Makes the file an older one, with enough in it that its upgrade takes a while. */
async function upgrade() {
  const data = await database.openLocalData('ana');
  const articles = Array.from({ length: 10_000 }, (_, number) => ({ acIdent: String(number), acName: 'Čavao', adTimeChg: '2025-01-01' }));
  await data.load('pantheonTHeSetItem', articles);
  // The column and the index are what the upgrade has to bring back, in a table of 10,000
  // articles.
  await database.run(data, 'alter table pantheon_t_he_set_item drop column an_dim_weight');
  await database.run(data, 'drop index article_search');
  const key = `ana ${Date.now()}`;
  await database.putText(data.db, { context: 'generic_documents', key }, '1');
  // This single save starts the countdown, so it stands right before the restart; the 250 or 500
  // milliseconds then run while the database opens again.
  await noteSaved('ana', key, 1);
  data.restart();
  await new Promise(() => {});
}

test('whatever was saved is there after the browser has died in the middle of writing, of a change of user and of an upgrade', async () => {
  await killWhile(writeDrafts, 40, 1);
  await killWhile(changeUsers, 3, 30);
  // The second round opens the file that the first left in the middle of its upgrade. Dropping the
  // column again fails unless it was restored, so this checks the recovery as well.
  for (const milliseconds of [250, 500]) await killWhile(upgrade, 1, milliseconds);
  const { page, close } = await device.start();
  await expectNothingLost(page);
  await close();
});

test('a second tab refuses what it could not keep, and takes over when the first is gone', async () => {
  const { page, close } = await device.start();
  const write = async () => {
    const data = await database.openLocalData('eva');
    const put = () =>
      database.putText(data.db, { context: 'generic_documents', key: 'eva' }, '1').then(
        () => 'saved',
        (error) => error.trouble,
      );
    const first = await put();
    document.title = first;
    // The same page waits for the trouble to pass without a reload, then writes again through the
    // same data.
    while (data.condition.getState().trouble) await new Promise((done) => setTimeout(done, 20));
    return [first, await put()];
  };
  expect(await page.evaluate(write)).toEqual(['saved', 'saved']);
  const second = await page.context().newPage();
  await second.goto(page.url());
  // Not awaited here, because it can't finish until the first page is closed.
  const later = second.evaluate(write);
  // The title shows that the first write has been refused. Closing the other tab earlier could let
  // that write succeed.
  await second.waitForFunction(() => document.title === 'elsewhere');
  await page.close();
  expect(await later).toEqual(['elsewhere', 'saved']);
  await close();
});

test.each([/^worker.*js$/, /wasm$/])(
  'without %s nobody is told of damaged documents, and they open by themselves when it is there',
  async (file) => {
    const { page, close } = await device.start();
    // The page has loaded by now, so the file is missing only for what opening the database still
    // fetches.
    const bringBack = device.withdraw(file);
    const opened = page.evaluate(async () => {
      const data = await database.openLocalData('eva');
      const first = await database.run(data, 'select 1').catch((error) => error.trouble);
      document.title = String(first);
      while (data.condition.getState().trouble) await new Promise((done) => setTimeout(done, 20));
      return [first, await database.run(data, 'select 1')];
    });
    await page.waitForFunction(() => document.title === 'unloaded');
    bringBack();
    expect(await opened).toEqual(['unloaded', [{ 1: 1 }]]);
    await close();
  },
);

test('on a full device drafts open and a small change is saved; a large one is refused until there is place again', async () => {
  const { page, close } = await device.start();
  const { origin } = new URL(page.url());
  const protocol = await page.context().newCDPSession(page);
  const write = (key: string, size: number) =>
    page.evaluate(
      async ([key, size]) => {
        const data = await database.openLocalData('eva');
        const place = { context: 'generic_documents', key } as const;
        const outcome = await database.putText(data.db, place, 'x'.repeat(size)).then(
          () => 'saved',
          (error) => error.trouble,
        );
        const drafts = Object.keys(await database.drafts(data));
        await data.close();
        return [outcome, ...drafts];
      },
      [key, size] as const,
    );
  const { usage } = await protocol.send('Storage.getUsageAndQuota', { origin });
  // The quota is set to what is already in use, which leaves no room to grow.
  await protocol.send('Storage.overrideQuotaForOrigin', { origin, quotaSize: usage });
  expect(await write('eva', 100)).toEqual(['saved', 'eva']);
  // The refused draft must not be listed, and the earlier one must still be readable.
  expect(await write('big', 3_000_000)).toEqual(['full', 'eva']);
  // Without a size the override is lifted, and the same large draft now fits.
  await protocol.send('Storage.overrideQuotaForOrigin', { origin });
  expect(await write('big', 3_000_000)).toEqual(['saved', 'eva', 'big']);
  await close();
});
