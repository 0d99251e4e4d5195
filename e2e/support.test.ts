/*
 * Runs the Support Hub, its manual, bug reports, surveys and release notes through the app, often
 * with two people working on the same content. `openHub` and `editSection` lead to the screens,
 * `move` changes the order of a section and `order` reads it back. Changes that the app can't make
 * itself, or that must come from elsewhere, go through the service client. The tests of conflicts
 * depend on their sequence: both sides open the same state before either saves. Lost answers,
 * delays and a cut network are set up just before the step they are meant to hit.
 */
import type { Page } from '@playwright/test';

import type { TestBackend } from '../backend/testing';

import { BACK_END, expect, test } from './journey';
import { answer, button, loseAnswer, sendTogether, shown, signIn, unlock } from './person';

const MARCUS = 'marcus@sentrova.test';
const MAYA = 'maya@sentrova.test';
/**
 * Playwright resolves a relative path against the working directory, so the tests have to be
 * started from the folder that holds `backend`.
 */
const PHOTO = 'backend/seed/files/chat-attachments/7e000000-0000-4000-8000-000000000001/north-gate.jpg';

async function openHub(page: Page) {
  await button(page, 'Resources').click();
  await button(page, /^Support Hub/).click();
  await expect(button(page, 'Open the User Manual')).toBeVisible();
}

/**
 * Waits for the first grip because `order` reads the list without waiting and would return an
 * empty array from a section that is still loading.
 */
async function editSection(page: Page, name: string) {
  await openHub(page);
  await button(page, 'Edit Support Hub content').click();
  await button(page, new RegExp(`^${name}, `)).click();
  await expect(button(page, /^Move /).first()).toBeVisible();
}

/**
 * Takes the titles from the labels of the visible grips, top to bottom in the document: "Move
 * Payroll" gives "Payroll". It reads once and doesn't wait, so callers poll when a change is still
 * on its way.
 */
const order = (page: Page) =>
  button(page, /^Move /)
    .filter({ visible: true })
    .evaluateAll((grips) => grips.map((grip) => grip.getAttribute('aria-label')!.slice('Move '.length)));

/**
 * Pressing a grip, as opposed to dragging it, opens a question about the new place; `where` is the
 * text of the answer, such as "To the top".
 */
async function move(page: Page, title: string, where: string) {
  await button(page, `Move ${title}`).filter({ visible: true }).click();
  await answer(page, where);
}

test('whom Marcus puts first Maya finds first, also without a network', async ({
  openAppAs,
  openBeside,
  picture,
}) => {
  const marcus = await openBeside(MARCUS);
  await editSection(marcus, 'Key Contacts');
  await button(marcus, 'Add Item').click();
  await marcus.getByRole('textbox', { name: 'Title *' }).fill('Dispatcher on duty');
  await marcus.getByRole('textbox', { name: 'Phone' }).fill('212-555-0104');
  await button(marcus, 'Link a user').click();
  await marcus.getByRole('searchbox', { name: 'Search by name or email…' }).fill('dario');
  await button(marcus, 'Dario Petrov').click();
  await expect(button(marcus, 'Remove linked user')).toBeVisible();
  await button(marcus, 'Save').click();
  // A new item is added at the end, so the move that follows really changes its place.
  await expect.poll(async () => (await order(marcus)).at(-1)).toBe('Dispatcher on duty');
  await move(marcus, 'Dispatcher on duty', 'To the top');
  await expect.poll(async () => (await order(marcus))[0]).toBe('Dispatcher on duty');

  const maya = await openAppAs(MAYA);
  await openHub(maya);
  await expect(button(maya, 'Edit Support Hub content')).toBeHidden();
  await expect(button(maya, 'Key Contacts')).toBeVisible();
  await picture('support-hub');
  for (const section of ['Department Support', 'Quick Reference', 'Escalation Guide']) {
    await button(maya, section).click();
    await expect(maya.getByRole('heading', { name: section })).toBeVisible();
    await picture(`support-${section.split(' ')[0]!.toLowerCase()}`);
    await button(maya, 'Back').filter({ visible: true }).last().click();
    await expect(button(maya, 'Key Contacts')).toBeVisible();
  }
  await button(maya, 'Key Contacts').click();
  // The first contact is the one Marcus titled "Dispatcher on duty". With a user linked, Maya sees
  // that person's name instead of the title.
  await expect(button(maya, /^View .* contact$/).first()).toHaveAccessibleName('View Dario Petrov contact');
  await picture('support-contacts');
  await button(maya, 'View Dario Petrov contact').click();
  await expect(button(maya, 'Call Dario Petrov')).toBeVisible();
  await picture('support-contact');
  await button(maya, 'Message Dario Petrov').click();
  await expect(maya.getByRole('textbox', { name: /message/i })).toBeVisible();

  // The order matters: unlocking needs the server, so the network is cut only afterwards. The hub
  // isn't opened between the reload and the cut, so its contacts can't come from a visit in this
  // page.
  await maya.reload();
  await unlock(maya);
  await maya.route(BACK_END, (route) => route.abort());
  await openHub(maya);
  await button(maya, 'Key Contacts').click();
  await button(maya, 'View Dario Petrov contact').click();
  await expect(button(maya, 'Call 212-555-0104')).toBeVisible();
});

test('a contact who is renamed while they are open has one name', async ({ backend, openAppAs }) => {
  const contacts = backend.serviceClient().from('support_items');
  const { data: contact } = await contacts
    .insert({ section: 'contacts', title: 'Night desk' })
    .select('id')
    .single()
    .throwOnError();
  const maya = await openAppAs(MAYA);
  await openHub(maya);
  await button(maya, 'Key Contacts').click();
  await button(maya, 'View Night desk contact').click();
  // Two headings carry the name while the contact is open. Counting both, here and after the
  // renaming, catches one that keeps the old name.
  await expect(maya.getByRole('heading', { name: 'Night desk' })).toHaveCount(2);
  await backend
    .serviceClient()
    .from('support_items')
    .update({ title: 'Day desk' })
    .eq('id', contact.id)
    .throwOnError();
  // The page becomes visible, as when a phone comes out of a pocket. Content that has only just been loaded isn't loaded
  // again, so the test waits first.
  await maya.waitForTimeout(3_000);
  // The event is sent by hand; the page was visible all along, so the app's check of its
  // visibility still says so.
  await maya.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));
  await expect(maya.getByRole('heading', { name: 'Day desk' })).toHaveCount(2);
});

test('an article for auditors is found by Owen and not by Maya', async ({
  openAppAs,
  openBeside,
  picture,
}) => {
  const marcus = await openAppAs(MARCUS);
  await editSection(marcus, 'User Manual');
  await picture('support-section');
  await button(marcus, 'Add Item').click();
  await marcus.getByRole('textbox', { name: 'Title *' }).fill('Seal a chart');
  // "wax" stands in the body and not in the title, so the search further down has to look into the
  // text of articles.
  await marcus
    .getByRole('textbox', { name: 'Body / Description' })
    .fill('Press **Seal** once the wax is dry.');
  await marcus.getByRole('radio', { name: 'Charting' }).click();
  // Two presses lead to the "Level 3+" that Owen reads on the article.
  await button(marcus, 'Increase level').click();
  await button(marcus, 'Increase level').click();
  // Two controls are called "Charting", and the role tells them apart: the radio was chosen above,
  // this is the checkbox.
  await marcus.getByRole('checkbox', { name: 'Charting' }).click();
  await marcus.getByRole('switch', { name: 'Preview Markdown' }).click();
  await picture('support-form');
  // Going back once doesn't throw the article away.
  await button(marcus, 'Back').filter({ visible: true }).last().click();
  await answer(marcus, 'Keep editing');
  await button(marcus, 'Save').click();
  await expect.poll(async () => (await order(marcus)).at(-1)).toBe('Seal a chart');

  const owen = await openBeside('owen@sentrova.test');
  const maya = await openBeside(MAYA);
  for (const reader of [owen, maya]) {
    await openHub(reader);
    await button(reader, 'Open the User Manual').click();
    await expect(button(reader, /^Getting Started, /)).toBeVisible();
    // Typed key by key, so the search also runs through "w" and "wa" and must end with the result
    // for "wax".
    await reader.getByRole('searchbox', { name: 'Search the manual…' }).pressSequentially('wax');
  }
  await button(owen, 'Seal a chart').click();
  await expect(shown(owen, 'Level 3+')).toBeVisible();
  // Waiting for this message proves that Maya's search has run. Checking only that the article is
  // absent would also pass before any result had come.
  await expect(shown(maya, 'No articles match "wax"')).toBeVisible();
});

test('Owen, whose Resources have a moving sign, scrolls to the last hit in the manual', async ({
  backend,
  openAppAs,
}) => {
  // "Knot 1" to "Knot 50" get the places 1000 to 1049, so the order in the manual is the order of
  // this array.
  const titles = Array.from({ length: 50 }, (_, index) => `Knot ${index + 1}`);
  const articles = titles.map((title, index) => ({
    section: 'manual',
    title,
    display_order: 1000 + index,
    metadata: { chapter: 'shifts' },
  }));
  await backend.serviceClient().from('support_items').insert(articles).throwOnError();
  const owen = await openAppAs('owen@sentrova.test');
  await button(owen, 'Resources').click();
  // The sign has to be on the screen before the hub is opened, since scrolling with it present is
  // what this test is about.
  await expect(shown(owen, 'NEW')).toBeVisible();
  await openHub(owen);
  await button(owen, 'Open the User Manual').click();
  await owen.getByRole('searchbox', { name: 'Search the manual…' }).fill('knot');
  const hits = owen.getByText(/^Knot \d+$/).filter({ visible: true });
  // A long list may hold only the rows near the screen, so the titles are gathered over many
  // scrolls. A Set keeps the order in which they were first added, so the comparison also checks
  // that the hits come in sequence.
  const seen = new Set<string>();
  await expect
    .poll(async () => {
      for (const title of await hits.allInnerTexts()) seen.add(title);
      // Scrolling to the last hit present brings up further ones for the next round of the poll.
      // If scrolling stops short of the end, the later titles never arrive and the poll times out.
      await hits.last().scrollIntoViewIfNeeded();
      return [...seen];
    })
    .toEqual(titles);
});

test('a letter that comes while a finger rests on a hit changes nothing about what opens', async ({
  backend,
  openAppAs,
}) => {
  // Both titles match "bowline", but only the second matches "bowline on". The longer search
  // therefore removes the very hit the finger is on.
  const articles = ['Bowline', 'Bowline on a bight'].map((title, index) => ({
    section: 'manual',
    title,
    display_order: 2000 + index,
    metadata: { chapter: 'shifts' },
  }));
  await backend.serviceClient().from('support_items').insert(articles).throwOnError();
  const page = await openAppAs(MAYA);
  await openHub(page);
  await button(page, 'Open the User Manual').click();
  const field = page.getByRole('searchbox', { name: 'Search the manual…' });
  await field.fill('bowline');
  const hit = button(page, 'Bowline').filter({ visible: true }).first();
  // A trial click does the waiting of a click, until the hit is visible, still and uncovered, but
  // doesn't press it. The box measured afterwards is then where the finger will land.
  await hit.click({ trial: true });
  await page.waitForTimeout(500);
  const { x, y } = (await hit.boundingBox())!;
  // Playwright's own tap presses and lifts in one go. The DevTools protocol, which Chromium
  // offers, can send the two halves apart, with the new letters typed in between.
  const finger = await page.context().newCDPSession(page);
  const touchPoints = [{ x: x + 40, y: y + 20 }];
  await finger.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints });
  await field.fill('bowline on');
  // Lifts the finger only once the touched hit has left the list; earlier, the test would be an
  // ordinary tap.
  await expect(page.getByText('Bowline', { exact: true }).filter({ visible: true })).toHaveCount(0);
  await finger.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
  // What counts is the hit that was touched, not the one that has moved under the finger since.
  await expect(page.getByRole('heading', { name: 'Bowline', exact: true })).toBeVisible();
});

test('a long word that nothing matches stays on the screen', async ({ openAppAs }) => {
  const maya = await openAppAs(MAYA);
  await openHub(maya);
  await button(maya, 'Open the User Manual').click();
  // 17 letters three times make 51 without a space, so an ordinary line break has no place to go.
  const word = 'electrocardiogram'.repeat(3);
  await maya.getByRole('searchbox', { name: 'Search the manual…' }).fill(word);
  const said = shown(maya, `No articles match "${word}"`);
  await expect(said).toBeVisible();
  // A ratio of 1 asks for the whole message to be inside the viewport. Being visible isn't enough,
  // since text that runs off the side counts as visible too.
  await expect(said).toBeInViewport({ ratio: 1 });
});

test('two who sort at the same time end with one order', async ({ openAppAs, openBeside }) => {
  const marcus = await openAppAs(MARCUS);
  const elena = await openBeside('elena@sentrova.test');
  for (const page of [marcus, elena]) await editSection(page, 'New Contractor Checklist');
  const before = await order(elena);
  // With A, B, C, D, Marcus moves C and Elena moves D. Either may end up first, so the test
  // doesn't ask for a certain order, just for the same one on both pages and a different one than
  // before.
  await Promise.all([move(marcus, before[2]!, 'To the top'), move(elena, before[3]!, 'To the top')]);
  await expect.poll(async () => (await order(elena)).join() === (await order(marcus)).join()).toBe(true);
  expect(await order(marcus)).not.toEqual(before);
});

test('of two moves in a row the last one stays, however slow the first is', async ({
  backend,
  openAppAs,
}) => {
  const marcus = await openAppAs(MARCUS);
  await editSection(marcus, 'New Contractor Checklist');
  let sent = 0;
  let answered = 0;
  await marcus.route('**/rpc/order_support_items*', async (route) => {
    // Holds back the first request alone, before it reaches the server. If the app sent the second
    // without regard to the first, the older order would arrive last and win.
    if (sent++ === 0) await marcus.waitForTimeout(2_000);
    await route.fulfill({ response: await route.fetch() });
    answered++;
  });
  const before = await order(marcus);
  await move(marcus, before[2]!, 'To the top');
  await expect.poll(async () => (await order(marcus))[0]).toBe(before[2]);
  await move(marcus, before[3]!, 'To the top');
  // Both requests must be through before the database is read, or the delayed one could still
  // change the result afterwards.
  await expect.poll(() => answered).toBe(2);
  const items = backend.serviceClient().from('support_items').select('title').eq('section', 'checklist');
  const { data } = await items.order('display_order').throwOnError();
  // From A, B, C, D, moving C up gives C, A, B, D, and then moving D up gives D, C, A, B. So D and
  // C must lead, read from the database and not from the page.
  expect(data.map(({ title }) => title).slice(0, 2)).toEqual([before[3], before[2]]);

  // A failed change of the order isn't reported if another one has followed it.
  await marcus.unrouteAll();
  let asked = 0;
  await marcus.route('**/rpc/order_support_items*', async (route) => {
    // Fails the first change after a second and lets later ones through. The second move is made
    // after the page shows the first, whose failure must then stay silent.
    if (asked++ > 0) return route.fallback();
    await marcus.waitForTimeout(1_000);
    await route.abort();
  });
  await move(marcus, before[1]!, 'To the top');
  await expect.poll(async () => (await order(marcus))[0]).toBe(before[1]);
  await move(marcus, before[0]!, 'To the top');
  await expect.poll(() => asked).toBe(2);
  await expect.poll(async () => (await items.order('display_order')).data?.[0]?.title).toBe(before[0]);
  // This check passes at once when there is no dialog, so it has to come after the last order has
  // been stored.
  await expect(marcus.getByRole('alertdialog')).toBeHidden();
});

test('who drags an item that somebody else deletes moves no other', async ({ backend, openAppAs }) => {
  const marcus = await openAppAs(MARCUS);
  await editSection(marcus, 'New Contractor Checklist');
  const [held, ...others] = await order(marcus);
  const grip = (title: string) => button(marcus, `Move ${title}`).filter({ visible: true });
  // Measured before the drag, while the rows are at rest. The target is the third row: the held
  // item is the first, and `others[1]` comes two below it.
  const [from, to] = [(await grip(held!).boundingBox())!, (await grip(others[1]!).boundingBox())!];
  const x = from.x + from.width / 2;
  await marcus.mouse.move(x, from.y + from.height / 2);
  await marcus.mouse.down();
  // The grip is taken by a long press.
  await marcus.waitForTimeout(800);
  // Ends 8 pixels below the middle of the third row. The 15 steps send moves along the way, as a
  // real drag does, instead of one jump.
  await marcus.mouse.move(x, to.y + to.height / 2 + 8, { steps: 15 });
  await backend.serviceClient().from('support_items').delete().eq('title', held!).throwOnError();
  // The button is still down here. The deletion must have reached Marcus's page before he lets go,
  // otherwise it would be a normal drop.
  await expect(grip(held!)).toBeHidden();
  await marcus.mouse.up();
  // Long enough for a drop to be sent and shown.
  await marcus.waitForTimeout(1_500);
  expect(await order(marcus)).toEqual(others);
  // `order` follows the document, but a row left shifted by the drag could stand elsewhere on the
  // screen. The heights must therefore rise too. They are copied first because `sort` changes its
  // array in place.
  const heights = await Promise.all(others.map(async (title) => (await grip(title).boundingBox())!.y));
  expect(heights).toEqual([...heights].sort((one, other) => one - other));
});

test('without a live connection an editor is still asked before writing over what another has saved', async ({
  openAppAs,
  openBeside,
}) => {
  const marcus = await openAppAs(MARCUS);
  // Affects just those sockets opened after this call, hence the reload. Marcus then can't hear of
  // Elena's save through a live connection, while hers is left alone.
  await marcus.routeWebSocket(/.*/, (socket) => socket.close());
  await marcus.reload();
  await unlock(marcus);
  const elena = await openBeside('elena@sentrova.test');
  const text = (page: Page) => page.getByRole('textbox', { name: 'Body / Description' });
  // Both forms are filled before either is saved, so Marcus's save starts from a text that Elena
  // has replaced by then.
  for (const editor of [marcus, elena]) {
    await editSection(editor, 'Department Support');
    await shown(editor, 'Payroll').click();
    await text(editor).fill(editor === elena ? 'Ask Elena.' : 'Ask Marcus.');
  }
  await button(elena, 'Save').click();
  // The form closes when the save is through. Pressing Marcus's button sooner could let him be
  // first, and then nobody would have to ask him.
  await expect(text(elena)).toBeHidden();
  await button(marcus, 'Save').click();
  await answer(marcus, 'Cancel');
  // Cancelling the question must leave him in the form with his own text.
  await expect(text(marcus)).toHaveValue('Ask Marcus.');
});

test('two who save the same item in the same second: one of them is asked, and can still save', async ({
  backend,
  openAppAs,
  openBeside,
}) => {
  const both = [await openAppAs(MARCUS), await openBeside('elena@sentrova.test')];
  const text = (page: Page) => page.getByRole('textbox', { name: 'Body / Description' });
  for (const [index, page] of both.entries()) {
    await editSection(page, 'Department Support');
    await shown(page, 'Payroll').click();
    await text(page).fill(`Ask number ${index}.`);
  }
  // Set up before the first press, since it works on the requests that the two saves send.
  await sendTogether(both, '**/rest/v1/support_items?*');
  for (const page of both) await button(page, 'Save').click();
  const question = (page: Page) => page.getByRole('alertdialog');
  // Either save may win, so the dialogs on both pages are added up: 0 would mean that one text was
  // overwritten silently, 2 that neither got through.
  await expect
    .poll(async () => (await question(both[0]!).count()) + (await question(both[1]!).count()))
    .toBe(1);
  const asked = (await question(both[0]!).count()) === 1 ? 0 : 1;
  await expect(question(both[asked]!)).toContainText('Already changed');
  await answer(both[asked]!, 'Save mine');
  await expect(text(both[asked]!)).toBeHidden();
  const items = backend.serviceClient().from('support_items');
  const { data } = await items.select('body').eq('title', 'Payroll').single().throwOnError();
  // The one who was asked chose to save anyway, so that text is the final one: if Elena was asked,
  // `asked` is 1 and the body is "Ask number 1."
  expect(data.body).toBe(`Ask number ${asked}.`);
});

test('whoever edits an item that somebody else deletes is told, and can still copy what they typed', async ({
  openAppAs,
  openBeside,
  picture,
}) => {
  const marcus = await openAppAs(MARCUS);
  const elena = await openBeside('elena@sentrova.test');
  for (const page of [marcus, elena]) await editSection(page, 'New Contractor Checklist');
  const [first] = await order(marcus);
  await shown(marcus, first!).click();
  const subtitle = marcus.getByRole('textbox', { name: 'Subtitle' });
  // Kept so that the form can be put back to its unchanged state at the end.
  const before = await subtitle.inputValue();
  await subtitle.fill('Bring your card');
  // Elena's first item is the one Marcus has open, because both pages list the section in the same
  // order.
  await button(elena, 'Delete item').first().click();
  await answer(elena, 'Delete');
  await expect(marcus.getByRole('alert')).toContainText('This was deleted');
  await expect(subtitle).toHaveValue('Bring your card');
  await picture('support-deleted-meanwhile');
  // With the original text back, there is nothing typed left to lose. The form may then give way
  // to the message that the item is gone, which it must not do while it holds changes.
  await subtitle.fill(before);
  await expect(shown(marcus, 'Item not found.')).toBeVisible();
});

test('the manual is read chapter by chapter', async ({ openAppAs, picture }) => {
  const maya = await openAppAs(MAYA);
  await openHub(maya);
  await button(maya, 'Open the User Manual').click();
  await expect(button(maya, /^Charting, 1 /)).toBeVisible();
  // A missing chapter also counts as hidden, so this has a meaning only after the line above has
  // waited for the chapters to load.
  await expect(button(maya, /^Scheduling, /)).toBeHidden();
  await picture('manual');
  await button(maya, /^Getting Started, /).click();
  await picture('manual-chapter');
  await button(maya, 'Your first shift').click();
  await expect(maya.getByRole('link', { name: 'Call dispatch' })).toBeVisible();
  await picture('manual-article');
});

test('a report that fails loses nothing, and arrives once with its picture', async ({
  backend,
  openAppAs,
  picture,
}) => {
  const maya = await openAppAs(MAYA);
  await openHub(maya);
  await button(maya, 'Report a bug or give feedback').click();
  const next = () => button(maya, 'Next').click();
  await maya.getByRole('radio', { name: /Bug Report/ }).click();
  // Once a type is chosen, the others disappear, so the check proves that the choice was taken
  // before the next step.
  await expect(maya.getByRole('radio', { name: /Feature Request/ })).toBeHidden();
  await picture('report-type');
  await next();
  await maya.getByRole('radio', { name: 'Notifications' }).click();
  await next();
  await maya.getByRole('textbox', { name: 'What did you see?' }).fill('It rang twice');
  await maya.getByRole('textbox', { name: 'What did you expect instead?' }).fill('Once');
  await next();
  await maya.getByRole('textbox', { name: 'Step 1' }).fill('Lock the phone');
  await next();
  // Starts waiting before the click that opens the chooser, and isn't awaited until after it;
  // otherwise the event could pass unnoticed.
  const chooser = maya.waitForEvent('filechooser');
  await button(maya, 'Choose from library').click();
  await (await chooser).setFiles(PHOTO);
  await expect(button(maya, 'Remove')).toBeVisible();
  await next();
  await picture('report-review');

  // All answers get lost, also those to the app's own retries.
  await loseAnswer(maya, '**/functions/v1/submit-report', 3);
  await button(maya, 'Send Report').click();
  await expect(shown(maya, 'Something went wrong — try again.')).toBeVisible();
  // After a restart, the picture in the report has another address.
  await maya.reload();
  await unlock(maya);
  await openHub(maya);
  await button(maya, 'Report a bug or give feedback').click();
  await expect(maya.getByRole('radio', { name: /Bug Report/ })).toBeChecked();
  // The same five steps as in the first pass: type, area, what was seen, how to repeat it, and
  // picture. Nothing is filled in again, so "Send Report" is reached only if the draft kept the
  // answers.
  for (let step = 1; step <= 5; step++) await next();
  await button(maya, 'Send Report').click();
  await answer(maya, "It's the same");
  await expect(shown(maya, 'Thank you!')).toBeVisible();
  await picture('report-sent');
  await button(maya, 'Done').click();

  const reports = (await mails(backend)).filter(({ subject }) => subject.startsWith('Bug report'));
  // `toMatchObject` also compares the length of an array, so this demands exactly one such mail,
  // while its other fields may be anything.
  expect(reports).toMatchObject([{ subject: 'Bug report from Maya Torres: Notifications' }]);
  // Follows the link as the reader of the mail would, without a session. The type shows that an
  // image is delivered and not an error page.
  const photo = await fetch(reports[0]!.link!);
  expect(photo.headers.get('content-type')).toBe('image/jpeg');
});

/**
 * Returns the mails to all recipients, so the caller has to pick out its own by subject. A mail
 * may come without a link.
 */
async function mails(backend: TestBackend) {
  const answered = await fetch(`${backend.url}/local/mail`, {
    headers: { authorization: `Bearer ${backend.serviceKey}` },
  });
  return (await answered.json()) as { subject: string; link?: string }[];
}

test('half a survey waits for Maya, and its answers are stored once', async ({
  backend,
  context,
  openAppAs,
  picture,
}) => {
  const page = await openAppAs(MAYA);
  const survey = (on: Page) => button(on, /Due by/);
  await survey(page).click();
  await page.getByRole('radio', { name: '4 stars' }).first().click();
  await page.getByRole('textbox', { name: 'What went well?' }).fill('Water at every post');
  // One required question is still open, the one answered with "Maybe" later on. The app must
  // refuse to send and yet keep the two answers given so far.
  await button(page, 'Submit Feedback').click();
  await expect(shown(page, 'This field is required')).toBeVisible();
  await picture('survey');
  await page.close();

  // A new page in the same context shares local storage with the closed one but nothing of its
  // memory, as when the app is started again.
  const maya = await context.newPage();
  await maya.goto(backend.url);
  await signIn(maya, MAYA);
  await survey(maya).click();
  await expect(maya.getByRole('textbox', { name: 'What went well?' })).toHaveValue('Water at every post');
  await maya.getByRole('radio', { name: 'Maybe' }).click();
  // After the first press, the app sends the answers again by itself.
  await loseAnswer(maya, '**/rpc/submit_aar_response', 3);
  await button(maya, 'Submit Feedback').click();
  await expect(maya.getByRole('alertdialog')).toContainText('Your answers have been saved locally');
  await answer(maya, 'OK');
  await button(maya, 'Submit Feedback').click();
  await expect(maya.getByRole('alertdialog')).toContainText('Your feedback has been submitted.');
  await answer(maya, 'OK');
  await expect(survey(maya)).toBeHidden();

  const participants = backend.serviceClient().from('aar_participants');
  const { data } = await participants.select('answers').eq('status', 'completed').throwOnError();
  // The list must hold a single completed entry although the answers were sent several times. "4
  // stars" is stored as the number 4 and "Maybe" in lower case, and the answers from before the
  // restart are among them.
  expect(data).toEqual([
    {
      answers: {
        overall_rating: { rating: 4 },
        what_went_well: { text: 'Water at every post' },
        would_return: { value: 'maybe' },
      },
    },
  ]);
});

test('a survey that was answered on another phone closes, and is not offered again', async ({
  backend,
  openAppAs,
  openBeside,
}) => {
  const owen = 'owen@sentrova.test';
  const first = await openAppAs(owen);
  const second = await openBeside(owen);
  const survey = (on: Page) => button(on, /Due by/);
  // Both phones open and fill in the survey before either sends it. Otherwise the second wouldn't
  // be offered it any more.
  for (const phone of [first, second]) {
    await survey(phone).click();
    await phone.getByRole('radio', { name: '4 stars' }).first().click();
    await phone
      .getByRole('textbox', { name: 'What went well?' })
      .fill(phone === first ? 'The radio' : 'The food');
    await phone.getByRole('radio', { name: 'Maybe' }).click();
  }
  // The phones send one after the other, so the first is accepted and the second is told that the
  // answers are already there. Both must then be back at the tabs with the survey gone.
  for (const phone of [first, second]) {
    await button(phone, 'Submit Feedback').click();
    await expect(phone.getByRole('alertdialog')).toContainText(
      phone === first ? 'has been submitted' : 'have already answered',
    );
    await answer(phone, 'OK');
    await expect(button(phone, 'Submit Feedback')).toBeHidden();
    await expect(button(phone, 'Resources')).toBeVisible();
    await expect(survey(phone)).toBeHidden();
  }
  const participants = backend.serviceClient().from('aar_participants');
  const { data } = await participants
    .select('answers')
    .eq('answers->what_went_well->>text', 'The radio')
    .throwOnError();
  // Looks for the first phone's text inside the stored answers. It would be missing if "The food"
  // from the second phone had replaced it.
  expect(data).toHaveLength(1);
});

test('the release notes are searched and open by version', async ({ openAppAs, picture }) => {
  const dario = await openAppAs('dario@sentrova.test');
  await button(dario, 'Resources').click();
  await button(dario, 'App Settings').click();
  await button(dario, /^Release Notes/).click();
  await expect(shown(dario, 'Make the app yours')).toBeVisible();
  await picture('release-notes');
  await dario.getByRole('searchbox', { name: 'Search changes...' }).fill('venue');
  await expect(shown(dario, '1/2')).toBeVisible();
  // The dots are escaped because a bare dot in a pattern would match any character.
  await button(dario, /^Version 0\.9\.0/).click();
  await expect(shown(dario, 'Sign in and out of shifts in fewer taps')).toBeVisible();
});
