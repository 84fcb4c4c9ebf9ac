/*
 * Drives the document archive in a real browser while lost answers, colleagues or a second window
 * get in the way. The tests sign in as 'knjigovodstvo' on a page of their own; `askServer` speaks
 * as 'demo', to act as the colleague and to read back what was really stored. Faults are laid at
 * the server with `trouble` before the tap whose request they are to hit. The sample company is
 * fresh for the file, not for each test, so later tests find what earlier ones have changed.
 */
import { expect, test } from 'vitest';
import { app, appears, askServer, openApp, signIn, trouble, troublesToCome } from './app.ts';

/**
 * Faults name a GraphQL request by its operation, but an upload by its method and path.
 */
const upload = 'POST /api/TMnFiles/Upload';

test('whatever gets lost on the way, a document is created, has each of its files and is confirmed once', async () => {
  const page = await openApp();
  await signIn(page, 'knjigovodstvo');
  // The files are made inside the page, since a drop needs the browser's own DataTransfer. They go
  // in as račun, otpremnica, primka, which decides below which of them meets which fault.
  await page.evaluate(() => {
    const dataTransfer = new DataTransfer();
    for (const name of ['račun.pdf', 'otpremnica.pdf', 'primka.pdf']) dataTransfer.items.add(new File([`%PDF ${name}`], name));
    document.body.dispatchEvent(new DragEvent('drop', { bubbles: true, cancelable: true, dataTransfer }));
  });
  await page.getByText('Ulazni računi').last().click();
  await page.getByTestId('one_document').click();
  await page.getByTestId('document-tab').click();
  await page.getByLabel('Napomena', { exact: true }).fill('Tri papira');
  await page.getByLabel('Broj računa').fill('125/1/1');

  // The app can't know whether the server has taken the document in, so the technique is to save
  // again. That this doesn't create a second one shows at the end, where the search finds one.
  await trouble({ operation: 'addTMnDocument', kind: 'lost' });
  await page.getByTestId('save_changes').click();
  await page.getByText('Poslužitelj trenutno nije dostupan').waitFor();
  await page.keyboard.press('Escape');

  // Three files go up and two faults wait for them, used up in turn: the second one, the 413,
  // falls on otpremnica.pdf. That leaves one file of three marked as saved, and the next save has
  // to bring the other two.
  await trouble({ operation: upload, kind: 'lost' });
  await trouble({ operation: upload, kind: 'error', status: 413 });
  await page.getByTestId('save_changes').click();
  await page.getByText('Neke datoteke nisu spremljene').waitFor();
  const files = page.getByTestId('archive-file');
  await files.filter({ hasText: 'Datoteka je prevelika' }).filter({ hasText: 'otpremnica.pdf' }).waitFor();
  expect(await files.filter({ hasText: 'Spremljena' }).count()).toBe(1);

  // Holds back the reading of the saved document, so that the moment between saving and knowing
  // its first step lasts long enough to be looked at. The route must stand before the save. Once
  // resolved, the promise lets later readings through at once.
  const readBack = Promise.withResolvers<void>();
  await page.route('**/graphql', async (route) => {
    // The closing quote matters: without it, `getTMnDocuments` would be held back too.
    if (route.request().postData()?.includes('"getTMnDocument"')) await readBack.promise;
    await route.continue();
  });
  await page.getByTestId('document-tab').click();
  await page.getByTestId('save_changes').click();
  await expect.poll(() => files.filter({ hasText: 'Spremljena' }).count()).toBe(3);
  // Its first step only the server knows.
  expect(await page.getByTestId('confirm_document').isDisabled()).toBe(true);
  readBack.resolve();
  // The message comes up just where the next tap goes.
  await page.getByText('Dokument je spremljen').waitFor();
  await page.getByTestId('confirm_document').click();
  await page.getByRole('dialog').getByRole('textbox').fill('U redu je');
  // This time the answer to the confirmation gets lost. The second tap on the same button must
  // lead to the message that the document has moved on, not to another confirmation.
  await trouble({ operation: 'confirmTMnDocuments', kind: 'lost' });
  await page.getByTestId('potvrdi').click();
  await page.getByText('Poslužitelj trenutno nije dostupan').waitFor();
  await page.keyboard.press('Escape');
  await page.getByTestId('potvrdi').click();
  await page.getByText('Dokument je u međuvremenu otišao dalje').waitFor();
  await page.keyboard.press('Escape');
  // Otherwise a second tap would approve the next step.
  await page.getByTestId('archive-document').waitFor({ state: 'detached' });

  const { tMnDocumentsWithStatus: found } = await askServer(
    `{ tMnDocumentsWithStatus(documentTypeId: ${await typeId('9000')}, search: "Tri papira") { nodes { document { anQid tMnDocumentChatLogs { acMessage } } } } }`,
  );
  // The server has the last word: one document in spite of the repeated save, one message in its
  // log in spite of the repeated confirmation, and three files, sorted because their order doesn't
  // matter here.
  expect(found.nodes).toHaveLength(1);
  const said = found.nodes[0].document.tMnDocumentChatLogs.map(({ acMessage }: { acMessage: string }) => acMessage);
  expect(said).toEqual(['Potvrđeno: U redu je']);
  const { allTMnDocumentFiles: saved } = await askServer(
    `{ allTMnDocumentFiles(documentTypeId: ${await typeId('9000')}, anQId: ${found.nodes[0].document.anQid}) { acFileName } }`,
  );
  expect(saved.map(({ acFileName }: { acFileName: string }) => acFileName).sort()).toEqual(['otpremnica.pdf', 'primka.pdf', 'račun.pdf']);
});

/** The list of incoming invoices, where several can be chosen; the cards are of those that wait for a verdict. */
async function chooseInvoices() {
  const page = await openApp({ viewport: { width: 1280, height: 800 } });
  await signIn(page, 'knjigovodstvo');
  await page.getByTestId('document-group-button-tmnDocumentsDirect').click();
  const incoming = page.getByTestId('document-type-button-9000').last();
  await incoming.getByTestId('main-menu-card-feature-MainMenuItemFeature.List').click();
  await page.getByRole('button', { name: 'Odaberi više dokumenata' }).click();
  return {
    page,
    cards: page.getByTestId('archive-list').getByRole('article').filter({ hasText: 'U odobravanju (2)' }),
    // The checkbox isn't in the card but beside it. So this looks for the element that has the
    // card as a direct child, and takes the checkbox in there.
    choose: (number: number) => page.locator(`:has(> [data-testid="${number}"]) input[type="checkbox"]`),
  };
}

test('of the invoices chosen in a list, those are confirmed with which no colleague was faster', async () => {
  const { page, cards, choose } = await chooseInvoices();
  // `evaluateAll` takes what is there without waiting. Were the second card not in the list yet,
  // `rejected` would fall back to 0.
  await cards.nth(1).waitFor();
  const [open = 0, rejected = 0] = await cards.evaluateAll((all) => all.map((card) => Number((card as HTMLElement).dataset.testid)));
  for (const number of [open, rejected]) await choose(number).check();

  await page.getByTestId(String(open)).click();
  await page.getByLabel('Napomena', { exact: true }).fill('Nije spremljeno');
  // The page isn't told of this: it still has the document among the chosen ones when the
  // confirmation starts.
  await askServer(`mutation { rejectTMnDocuments(anQIds: [${rejected}], message: "Krivi iznos") }`);
  await page.getByRole('button', { name: 'Potvrdi odabrane' }).click();
  // Two questions follow each other, and the same button answers both. Waiting for the words of
  // each keeps a tap from going to the wrong one.
  await page.getByText('Dokument ima promjene koje nisu spremljene').waitFor();
  await page.getByTestId('confirm_yes').click();
  await page.getByText('Odabrani dokumenti: 2').waitFor();
  await page.getByTestId('confirm_yes').click();
  await page.getByText('Ovi su dokumenti u međuvremenu promijenjeni ili su otišli dalje').waitFor();
  await page.getByTestId('archive-document').waitFor({ state: 'detached' });
  expect([await lastWord(open), await lastWord(rejected)]).toEqual(['Potvrđeno', 'Odbijeno: Krivi iznos']);
});

test('an invoice that a colleague only corrects stays open beside the list, as it is now', async () => {
  const { page, cards, choose } = await chooseInvoices();
  const card = cards.first();
  await card.click();
  const note = page.getByLabel('Napomena', { exact: true });
  await note.waitFor();
  const number = Number(await card.getAttribute('data-testid'));
  const type = await typeId('9000');
  // In here `note` is the new text, not the field of the same name above.
  const correct = (note: string) =>
    askServer(
      `mutation { updateTMnDocument(anQId: ${number}, documentTypeId: ${type}, dto: { note: "${note}", title: "", metadata: [] }) { anQid } }`,
    );

  // Choosing the card is what makes the app notice the correction. The note is read while the
  // message is still up, then Escape closes it for the next round.
  const noteOnceCorrected = async (text: string) => {
    await correct(text);
    await choose(number).click();
    await page.getByText('Ovi su dokumenti u međuvremenu promijenjeni').waitFor();
    const shown = await note.inputValue();
    await page.keyboard.press('Escape');
    return shown;
  };

  expect(await noteOnceCorrected('Ispravljeno')).toBe('Ispravljeno');
  await card.getByText('Ispravljeno').waitFor();
  // From here on there is something to lose: the colleague's second text may reach the card in the
  // list, but not the field with the unsaved words.
  await note.fill('Nije spremljeno');
  expect(await noteOnceCorrected('Drugi put')).toBe('Nije spremljeno');

  await card.getByText('Drugi put').waitFor();
  await page.getByTestId('files-tab').click();
  await page.getByTestId('archive-file').first().waitFor();
  // The wait starts together with the click, or a quick answer would be missed. Only after this
  // reading may the colleague go on, so that the choice rests on a version that is out of date
  // when it is confirmed.
  await Promise.all([
    page.waitForResponse((answer) => !!answer.request().postData()?.includes('"getTMnDocument"')),
    choose(number).click(),
  ]);
  await correct('Još jednom');
  const { allTMnDocumentFiles: papers } = await askServer(`{ allTMnDocumentFiles(documentTypeId: ${type}, anQId: ${number}) { anQid } }`);
  for (const { anQid } of papers) await askServer(`mutation { deleteTMnFile(anQId: ${anQid}) }`);
  await page.getByRole('button', { name: 'Potvrdi odabrane' }).click();
  await page.getByTestId('confirm_yes').click();
  await page.getByText(/^Napomena uz potvrdu \d\d-9000-\d{7} \(/).waitFor();
  await page.getByTestId('potvrdi').click();
  await page.getByText('Ovi su dokumenti u međuvremenu promijenjeni').waitFor();
  await page.getByText('Dokument nema datoteka').waitFor();
  // Unlike after 'Drugi put', the field now reads as the colleague left it, and the open files tab
  // has noticed that the files are gone.
  expect(await note.inputValue()).toBe('Još jednom');
});

test('the number of a paid document shares a line with how it stands', async () => {
  const page = await openApp({ viewport: { width: 1280, height: 800 } });
  await signIn(page, 'knjigovodstvo');
  await page.getByTestId('document-group-button-tmnDocumentsDirect').click();
  const incoming = page.getByTestId('document-type-button-9000').last();
  await incoming.getByTestId('main-menu-card-feature-MainMenuItemFeature.List').click();
  const paid = page.getByRole('article').filter({ hasText: 'Odbijen (D) · ' }).first();
  // Compares middles rather than tops, as the two texts may differ in height: 20 pixels from 100
  // and 16 pixels from 102 both have their middle at 110.
  const middleOf = async (text: string | RegExp) => {
    const { y = 0, height = 0 } = (await paid.getByText(text).boundingBox()) ?? {};
    return y + height / 2;
  };
  expect(Math.abs((await middleOf(/^Odbijen/)) - (await middleOf(/^26-9000-/)))).toBeLessThan(2);
});

test('what somebody enters while the next document of a queue is still being looked for stays', async () => {
  const page = await openApp({ viewport: { width: 1280, height: 800 } });
  await signIn(page, 'knjigovodstvo');
  await page.getByTestId('document-group-button-tmnDocumentsDirect').click();
  await page.getByTestId('document-type-button-9100').getByTestId('main-menu-card-feature-MainMenuItemFeature.List').click();
  await page.getByTestId('archive-list').getByRole('article').first().click();
  await page.getByTestId('classification-picker').click();
  await page.getByText('Ugovor s kupcem').click();
  // Slows down the search for the next document, which leaves time to write into the form after
  // the save.
  await trouble({ operation: 'getTMnDocuments', kind: 'slow', milliseconds: 3000, times: 2 });
  await page.getByTestId('save_changes').click();
  await page.getByText('Dokument je spremljen').waitFor();
  const note = page.getByLabel('Napomena', { exact: true });
  await note.fill('Vrijedi i za podružnicu');
  // With no fault left in store, both slow requests have reached the server, but the last answer
  // may still be 3000 ms away. Waiting 3500 lets it arrive; looking sooner would prove nothing.
  await expect.poll(troublesToCome).toBe(0);
  await page.waitForTimeout(3500);
  expect(await note.inputValue()).toBe('Vrijedi i za podružnicu');
});

test('who turns the device while a file is open goes back from it to the document, with all that was entered there', async () => {
  const page = await openApp({ viewport: { width: 844, height: 390 } });
  await signIn(page, 'knjigovodstvo');
  await page.getByTestId('document-group-button-tmnDocumentsDirect').click();
  const incoming = page.getByTestId('document-type-button-9000').last();
  await incoming.getByTestId('main-menu-card-feature-MainMenuItemFeature.List').click();
  await page.getByTestId('archive-list').getByRole('article').first().click();
  await page.getByTestId('document-tab').click();
  await page.getByLabel('Napomena', { exact: true }).fill('Nije spremljeno');
  await page.getByTestId('files-tab').click();
  await page.getByTestId('archive-file').first().click();
  await page.getByText('Datoteka', { exact: true }).waitFor();

  // The depth that the app notes in the current history entry. It is taken before the turn,
  // because the turn has to add one entry: going back then closes the file and lands on the
  // document, not on the list.
  const depth = () => page.evaluate(() => history.state.depth);
  const before = await depth();
  await page.setViewportSize({ width: 390, height: 844 });
  // The document has taken the list's place below the file.
  await expect.poll(depth).toBe(before + 1);
  await page.goBack();
  await page.getByText('Datoteka', { exact: true }).waitFor({ state: 'detached' });
  await page.getByTestId('document-tab').click();
  expect(await page.getByLabel('Napomena', { exact: true }).inputValue()).toBe('Nije spremljeno');
});

/**
 * The newest message in a document's log. There must be at least one, or reading the first node
 * throws.
 */
async function lastWord(document: number): Promise<string> {
  const { tMnDocumentChatLogs: log } = await askServer(
    `{ tMnDocumentChatLogs(where: { anDocumentQid: { eq: ${document} } }, order: { adTimeIns: DESC }) { nodes { acMessage } } }`,
  );
  return log.nodes[0].acMessage;
}

/**
 * The id that queries want in place of a type's code such as 9000. It is looked up among the types
 * of 'demo', and throws when that user doesn't have the type.
 */
async function typeId(type: string): Promise<number> {
  const { user } = await askServer(`{ user { documentTypes(where: { type: { eq: "${type}" } }) { id } } }`);
  return user.documentTypes[0].id;
}

test('a document that was open when the company was changed in another window is named there, and not saved in the other company', async () => {
  const page = await openApp({ viewport: { width: 1280, height: 800 } });
  await signIn(page, 'knjigovodstvo');
  // A page of the same context shares its storage, so this window is signed in without a login of
  // its own.
  const other = await page.context().newPage();
  await other.goto(app);
  await appears(other, 'home_page_title-title');
  await page.getByTestId('document-group-button-tmnDocumentsDirect').click();
  const incoming = page.getByTestId('document-type-button-9000').last();
  await incoming.getByTestId('main-menu-card-feature-MainMenuItemFeature.List').click();
  await page.getByTestId('archive-list').getByRole('article').first().click();
  await page.getByLabel('Napomena', { exact: true }).fill('Samo za Demo');

  const hide = (isHidden: boolean) =>
    page.evaluate((hidden) => {
      // Covers the browser's own `hidden` with a fixed value. It has to be configurable, or the
      // second call, with false, would throw. The event must follow, since setting the value tells
      // nobody.
      Object.defineProperty(document, 'hidden', { configurable: true, value: hidden });
      document.dispatchEvent(new Event('visibilitychange'));
    }, isHidden);
  await hide(true);
  await other.getByTestId('home_page_title-title').click();
  await other.getByText('Adria nautika').click();
  // The first window leaves the old company while it is still hidden; the unsaved document is
  // looked for once the window is shown again.
  await appears(page, 'login_button');
  await hide(false);
  await page.getByText(/Nije spremljeno: 26-9000-/).waitFor();
  await page.getByText('Adria nautika').first().waitFor();
});
