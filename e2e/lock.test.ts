/*
 * Drives the app in a browser through its lock: when it comes, what it holds back, and which ways
 * lead out of it. Tests that need idle time install Playwright's fake clock before the app opens,
 * so that minutes pass at once; the others reach the lock by loading the app anew. That clock
 * rules the browser alone. The back end keeps real time, so what depends on it is waited for or
 * polled.
 */
import { randomUUID } from 'node:crypto';

import { expect, test } from './journey';
import { answer, handOver, openConversation, resetLink, seeTabs, shown, unlock } from './person';

/**
 * The conversation that the test writes to directly. It has to be the one that Maya has open when
 * her app locks, or her reading it after unlocking would prove nothing.
 */
const OWEN_AND_MAYA = '7d000000-0000-4000-8000-000000000001';

test('an app left alone locks, and opens to its password where it was left', async ({
  openAppAs,
  page,
  picture,
}) => {
  // The clock has to be in place before the app loads, so that the app's own timers run on it.
  await page.clock.install();
  await openAppAs('maya@sentrova.test');
  await page.getByRole('button', { name: 'Resources' }).click();
  const lock = page.getByRole('heading', { name: 'Session Locked' });

  // The app is still open after 4:30 and locked at 5:30, so the limit lies somewhere between the
  // two.
  await page.clock.fastForward('04:30');
  await expect(lock).toBeHidden();
  await page.clock.fastForward('01:00');
  await expect(lock).toBeVisible();
  await picture('locked');

  // A wrong password brings an alert. The next call passes none and opens the app with the
  // helper's default.
  await unlock(page, 'day-shift');
  await expect(page.getByRole('alert')).toBeVisible();
  await unlock(page);
  await expect(lock).toBeHidden();
  await expect(page.getByRole('button', { name: 'Log Out' })).toBeVisible();
  // The focus is back on the button that was pressed before the lock came.
  await expect(page.getByRole('button', { name: 'Resources' })).toBeFocused();
});

test('what is written to somebody while their app is locked waits to be read', async ({
  backend,
  openAppAs,
  page,
}) => {
  await page.clock.install();
  await openAppAs('maya@sentrova.test');
  await openConversation(page, 'Owen Reid');
  await page.clock.fastForward('05:30');
  await expect(page.getByRole('heading', { name: 'Session Locked' })).toBeVisible();

  const owen = await backend.signedIn('owen@sentrova.test');
  const sender_id = (await owen.auth.getUser()).data.user!.id;
  // The id is chosen here, so that the push function and the query for notices can both name this
  // message.
  const message = { id: randomUUID(), thread_id: OWEN_AND_MAYA, sender_id, text: 'Come to gate 4, quick' };
  await owen.from('messages').insert(message).throwOnError();
  // In this time, an app that isn't locked would show the message and mark it as read.
  await page.waitForTimeout(2_000);
  await owen.functions.invoke('send_push_notification', { body: { messageId: message.id } });
  // Builds the query anew on each call, so that polling sees the current rows.
  const notices = async () => {
    const all = backend.serviceClient().from('app_notifications').select('read');
    return (await all.eq('data->>messageId', message.id).throwOnError()).data;
  };
  // One unread notice, and exactly one: a second row would fail here too.
  expect(await notices()).toEqual([{ read: false }]);
  await unlock(page);
  await expect(shown(page, message.text)).toBeVisible();
  await expect.poll(notices).toEqual([{ read: true }]);
});

test('an app in which somebody types on and on stays open', async ({ openAppAs, page }) => {
  await page.clock.install();
  await openAppAs('maya@sentrova.test');
  await openConversation(page, 'Dario Petrov');
  const field = page.getByPlaceholder(/^Message /);
  await field.click();
  // Twelve minutes pass in all, far more than an idle app is given, but never more than three
  // without a key press.
  for (const word of ['Two ', 'at ', 'gate ', 'four']) {
    await page.clock.fastForward('03:00');
    await page.keyboard.type(word);
  }
  await expect(page.getByRole('heading', { name: 'Session Locked' })).toBeHidden();
  await expect(field).toHaveValue('Two at gate four');
});

test('an app that starts anew is locked until its user opens it', async ({ openAppAs }) => {
  const page = await openAppAs('maya@sentrova.test');
  await page.reload();
  await expect(page.getByRole('heading', { name: 'Session Locked' })).toBeVisible();
  await unlock(page);
  await seeTabs(page);
});

test('a reset link leads around no lock, but out of it', async ({ openAppAs, backend }) => {
  const page = await openAppAs('maya@sentrova.test');
  await page.goto(`${backend.url}/reset-password`);
  const lock = page.getByRole('heading', { name: 'Session Locked' });
  await expect(lock).toBeVisible();

  const link = await resetLink(backend, 'maya@sentrova.test');
  // The full address loads the app anew with the link. Cancelling keeps Maya signed in, behind her
  // lock.
  await page.goto(backend.url + link);
  await expect(page.getByRole('alertdialog')).toContainText('sign out first');
  await answer(page, 'Cancel');
  await expect(lock).toBeVisible();

  // A token that doesn't work must not cost Maya her session: she agrees to sign out, but finds
  // the lock again.
  await handOver(page, '/reset-password?token_hash=used');
  await answer(page, 'Sign Out');
  await expect(page.getByRole('alertdialog')).toContainText('already used');
  await answer(page, 'OK');
  await expect(lock).toBeVisible();

  // This is the link that was cancelled above, so turning the question down hasn't used it up.
  await handOver(page, link);
  await answer(page, 'Sign Out');
  await expect(page.getByRole('heading', { name: 'Set New Password' })).toBeVisible();
  await expect(shown(page, 'maya@sentrova.test')).toBeVisible();
  await expect(page.getByRole('textbox', { name: 'New Password' })).toBeFocused();
});

test('a reset link that waits for an answer when the app locks can still be answered by keyboard', async ({
  openAppAs,
  backend,
  page,
}) => {
  await page.clock.install();
  await openAppAs('maya@sentrova.test');
  await handOver(page, await resetLink(backend, 'maya@sentrova.test'));
  const question = page.getByRole('alertdialog');
  await expect(question).toBeVisible();
  await page.clock.fastForward('05:10');
  const lock = page.getByRole('heading', { name: 'Session Locked' });
  await expect(lock).toBeVisible();
  // Unlike `fastForward`, `runFor` fires all timers that fall due on the way, including those that
  // moving the focus may wait for.
  await page.clock.runFor(1000);
  await expect(question).toBeFocused();
  await page.keyboard.press('Tab');
  await expect(question.getByRole('button', { name: 'Cancel' })).toBeFocused();
  await page.keyboard.press('Enter');
  await expect(question).toBeHidden();
  await expect(lock).toBeVisible();
  await page.clock.runFor(1000);
  await expect(page.getByRole('textbox', { name: 'Password' })).toBeFocused();
});

test("a locked app stays so whatever becomes of the browser's other tabs", async ({
  openAppAs,
  backend,
  context,
}) => {
  const page = await openAppAs('maya@sentrova.test');
  // The address is answered by the test itself. Going there unloads the app from this tab, while
  // the tab stays open.
  await context.route('http://elsewhere.test/', (route) => route.fulfill({ body: 'Elsewhere' }));
  await page.goto('http://elsewhere.test/');
  const other = await context.newPage();
  await other.goto(backend.url);
  await expect(other.getByRole('heading', { name: 'Welcome!' })).toBeVisible();
  await other.close();
  // The other tab found nobody signed in and is closed again. Neither may have opened or ended the
  // locked session of this one.
  await page.goto(backend.url);
  await expect(page.getByRole('heading', { name: 'Session Locked' })).toBeVisible();
});
