/*
 * Drives the app in browser pages against a test backend, while a local phone endpoint plays the
 * people outside it, so that both ends of a text conversation can be compared. A test opens a
 * channel, then a conversation, and checks what the page shows against what the phone got.
 * Intercepted requests are held, aborted or answered with an error to bring about the failures.
 * Delivery reports are imitated by changing rows of communication_logs through the service client.
 * The pages and the phone update in their own time, so arrivals are mostly polled for instead of
 * read once.
 */
import { readFileSync } from 'node:fs';

import type { Page, Route } from '@playwright/test';

import type { TestBackend } from '../backend/testing';

import { BACK_END, expect, test } from './journey';
import { answer, button, loseAnswer, shown, signIn, unlock } from './person';

const DARIO = 'dario@sentrova.test';
const MARCUS = 'marcus@sentrova.test';
const SOFIA = 'sofia@sentrova.test';
const ADA = 'ada@sentrova.test';
/** Priya has applied, and isn't staff yet. */
const PRIYA_PHONE = '+16465550101';
const HANA_PHONE = '+12125550113';
const GRACE_PHONE = '+12125550103';
/**
 * Relative to the directory the tests are started from, not to this file, both when it is read and
 * when a file chooser gets it.
 */
const PICTURE = 'backend/seed/files/chat-attachments/7e000000-0000-4000-8000-000000000001/north-gate.jpg';

/**
 * One entry in the phone's list, which holds both directions: isSent marks what the phone itself
 * sent, and received() drops those.
 */
interface ReceivedText {
  text: string;
  pictures: string[];
  isSent: boolean;
}

/** The phone of somebody outside the app who exchanges texts with the firm. */
function phoneOf({ url, serviceKey }: TestBackend, number: string) {
  const headers = { apikey: serviceKey };
  return {
    // Plays an incoming text. A refused request fails right here instead of in some later wait for
    // the app. Pictures go in as data URLs.
    async text(text: string, pictures: string[] = []): Promise<void> {
      const body = JSON.stringify({ from: number, text, pictures });
      const sent = await fetch(`${url}/local/phone`, { method: 'POST', headers, body });
      expect(sent.ok).toBe(true);
    },
    // Asks the endpoint afresh on each call. Tests take at(-1) for the newest text, so they rely
    // on the list running from oldest to newest.
    async received(): Promise<ReceivedText[]> {
      // A bare + in a query string is read as a space, so '+16465550101' has to go out as
      // '%2B16465550101'.
      const answer = await fetch(`${url}/local/phone?number=${encodeURIComponent(number)}`, { headers });
      return ((await answer.json()) as ReceivedText[]).filter(({ isSent }) => !isSent);
    },
  };
}

/**
 * The tag goes unescaped into a pattern that matches the start of a name, so it must hold no
 * characters with a meaning in a regular expression. The last wait makes sure that the channel is
 * there before a caller taps a conversation in it.
 */
async function openChannel(page: Page, tag: string) {
  await button(page, /^Comms/).click();
  await button(page, /^SMS/).first().click();
  await button(page, new RegExp(`^#${tag}`))
    .filter({ visible: true })
    .first()
    .click();
  await expect(page.getByRole('tab', { name: /^Unresolved \(/ })).toBeVisible();
}

/**
 * Needs an open conversation, and returns after the tap, not when the text is sent. Callers wait
 * for the phone or for the delivery mark themselves.
 */
async function write(page: Page, text: string) {
  await page.getByRole('textbox', { name: 'Type a message...' }).fill(text);
  await button(page, 'Send').click();
}

test('who picks a team by text reaches all of it, and again after it was resolved', async ({
  backend,
  openAppAs,
  openBeside,
  picture,
}) => {
  const priya = phoneOf(backend, PRIYA_PHONE);
  const dario = await openAppAs(DARIO);
  const marcus = await openBeside(MARCUS);
  await openChannel(dario, 'ops');
  await openChannel(marcus, 'ops');
  await picture('texts');

  const photo = `data:image/jpeg;base64,${readFileSync(PICTURE, 'base64')}`;
  await priya.text('The radio in CART 1 is dead', [photo]);
  // The reply to a first text offers the teams by number. The '1' sent next picks Operations, and
  // the conversation has to turn up for two of its members, not for one.
  expect((await priya.received())[0]!.text).toContain('1 for Operations');
  await priya.text('1');
  await expect(button(dario, /^Priya Raman, 1 unread/)).toBeVisible({ timeout: 3000 });
  await expect(button(marcus, /^Priya Raman, 1 unread/)).toBeVisible({ timeout: 3000 });

  await button(dario, /^Priya Raman/).click();
  await expect(button(dario, 'AI assisted')).toBeVisible();
  // A function, because each download needs a wait of its own. Promise.all starts that wait before
  // the click, or a quick download could be missed.
  const saved = () => dario.waitForEvent('download');
  // Holding the picture for 600 ms saves it directly. The short tap after it opens the picture
  // instead, where saving has its own button.
  await Promise.all([saved(), button(dario, /^Picture/).click({ delay: 600 })]);
  await button(dario, /^Picture/).click();
  await Promise.all([saved(), button(dario, 'Save or share').click()]);
  await button(dario, 'Close').click();
  await loseAnswer(dario, '**/twilio-sms');
  await write(dario, 'Take the one from CART 2');
  await expect.poll(async () => (await priya.received()).at(-1)!.text).toBe('Take the one from CART 2');
  await expect(dario.getByRole('img', { name: 'Delivered' })).toBeVisible();
  await picture('text-conversation');

  await button(dario, 'Back').click();
  await expect(button(dario, 'Resolve')).toBeVisible();
  const texts = backend.serviceClient().from('communication_logs');
  // Without throwOnError, the client would hand back a failed update as a value and the test would
  // go on as if the report had come.
  await texts.update({ status: 'undelivered' }).eq('body', 'Take the one from CART 2').throwOnError();
  // A text that didn't arrive takes the Resolve button away. It is usable again further down, once
  // a newer text has been delivered.
  await expect(button(dario, 'Resolve')).toBeHidden();
  await expect(shown(dario, 'Not delivered')).toBeVisible();
  await button(dario, 'Back').click();
  await button(dario, /^Priya Raman/).click();
  await write(dario, 'CART 2 has a radio for you');
  // Without exact, names match on any part and regardless of case, so 'Not delivered' would fit as
  // well.
  await expect(dario.getByRole('img', { name: 'Delivered', exact: true })).toBeVisible();
  await button(dario, 'Back').click();
  await button(dario, 'Resolve').click();
  await expect(button(marcus, /^Priya Raman, resolved/)).toBeVisible();

  // This text names no team, yet it has to reopen the resolved conversation for both members.
  await priya.text('And dead again');
  await marcus.getByRole('tab', { name: /^Unresolved/ }).click();
  await expect(button(marcus, /^Priya Raman, 1 unread.*dead again/)).toBeVisible();
  await expect(button(dario, /^Priya Raman, 1 unread.*dead again/)).toBeVisible();
});

/**
 * Expects a message without pictures: the count of Remove buttons is compared with the new files
 * alone.
 */
async function addPictures(page: Page, files: string[]) {
  await button(page, 'Add image').click();
  // Left without await on purpose: the wait has to be running before the answer below opens the
  // chooser.
  const chooser = page.waitForEvent('filechooser');
  await answer(page, 'Photo Library');
  await (await chooser).setFiles(files);
  await expect(button(page, /^Remove/)).toHaveCount(files.length);
}

test('pictures hold up no text while they hang, and without a network they go out later, as one', async ({
  backend,
  openAppAs,
}) => {
  const grace = phoneOf(backend, GRACE_PHONE);
  const texts = async () => (await grace.received()).map(({ text }) => text);
  const dario = await openAppAs(DARIO);
  await openChannel(dario, 'ops');
  await button(dario, /^Grace Lin/).click();
  await expect(shown(dario, 'Call Out Policy')).toBeVisible();

  const uploads = '**/storage/v1/object/sms-media/**';
  const held: Route[] = [];
  // Keeps each upload without answering it, so it hangs until the test continues it. The void
  // makes the handler return nothing instead of the new length of the array.
  await dario.route(uploads, (route) => void held.push(route));
  await addPictures(dario, [PICTURE]);
  await write(dario, 'This is the way');
  await write(dario, 'Bring your radio');
  // The second text is the newest on the phone while the first still waits for its picture. After
  // the upload is released, the first becomes the newest, which shows that it went out later and
  // wasn't lost.
  await expect.poll(async () => (await texts()).at(-1)).toBe('Bring your radio');
  await held[0]!.continue();
  await dario.unroute(uploads);
  await expect.poll(async () => (await texts()).at(-1)).toBe('This is the way');

  // Marks where the second half starts, so that slice(before) leaves just the texts sent from here
  // on.
  const before = (await texts()).length;
  await addPictures(dario, [PICTURE, PICTURE]);
  await dario.route(BACK_END, (route) => route.abort());
  await write(dario, 'Where you find us tomorrow');
  await expect(button(dario, /^(Retry|Tap to retry)/)).toBeVisible();
  await dario.unroute(BACK_END);
  // The reload empties the page's memory, so the text and both pictures have to come back from
  // what the device has stored.
  await dario.reload();
  await unlock(dario);
  await openChannel(dario, 'ops');
  await button(dario, /^Grace Lin/).click();
  await button(dario, /^(Retry|Tap to retry)/).click();
  // The two texts from the first half and the one that was retried.
  await expect(dario.getByRole('img', { name: 'Delivered' })).toHaveCount(3);
  await expect(button(dario, /^(Retry|Tap to retry)/)).toBeHidden();
  const received = (await grace.received()).slice(before);
  // An array of exactly one: the failed attempt and the two pictures must not turn into texts of
  // their own.
  expect(received).toEqual([expect.objectContaining({ text: 'Where you find us tomorrow' })]);
  expect(received[0]!.pictures).toHaveLength(2);
});

test('a text that fails behind its writer calls them back, also after a sign-out', async ({
  backend,
  openAppAs,
}) => {
  const grace = phoneOf(backend, GRACE_PHONE);
  // Both texts of this test contain 'gate', so the count tells how many of them got out.
  const gateTexts = async () => (await grace.received()).filter(({ text }) => text.includes('gate'));
  const dario = await openAppAs(DARIO);
  await openChannel(dario, 'ops');
  const held: Route[] = [];
  await dario.route('**/twilio-sms', (route) => void held.push(route));
  // Leaves the conversation while the request still hangs, so that the failure comes when the
  // writer is elsewhere. It waits for exactly one held request, so the one before must have been
  // popped first.
  const writeAndLeave = async (text: string) => {
    await button(dario, /^Grace Lin/).click();
    await write(dario, text);
    await expect.poll(() => held.length).toBe(1);
    await button(dario, 'Back').click();
  };
  const alert = dario.getByRole('alertdialog');

  await writeAndLeave('Do not come in, the gate is closed');
  await held.pop()!.fulfill({ status: 500, json: { error: 'Out of order' } });
  await expect(alert).toContainText('Your text to Grace Lin is still on this phone');
  await answer(dario, 'Open');
  await button(dario, 'Retry').click();
  await expect.poll(() => held.length).toBe(1);
  await held.pop()!.continue();
  await expect.poll(gateTexts).toHaveLength(1);
  await expect(button(dario, 'Retry')).toBeHidden();
  await button(dario, 'Back').click();

  await writeAndLeave('The gate is open again');
  await button(dario, 'Resources').click();
  await button(dario, 'Log Out').click();
  await expect(alert).toContainText('Some of your messages are not sent yet');
  await answer(dario, 'Sign Out');
  await expect(dario.getByRole('textbox', { name: 'Email' })).toBeVisible();
  await held.pop()!.fulfill({ status: 500, json: { error: 'Out of order' } });
  // Checking that something is hidden passes at once, so the alert first gets half a second in
  // which it could wrongly appear over the sign-in form.
  await dario.waitForTimeout(500);
  await expect(alert).toBeHidden();
  await signIn(dario, DARIO);
  await expect(alert).toContainText('Text may not have been sent');
  await answer(dario, 'Later');
  // Still the one from the first half: the second text was never let through to the backend.
  expect(await gateTexts()).toHaveLength(1);
  // Dario isn't told about the same text twice.
  await dario.reload();
  await unlock(dario);
  await openChannel(dario, 'ops');
  await expect(alert).toBeHidden();
});

test('a text whose answer got lost is sent once, and a shift is confirmed by its code alone', async ({
  backend,
  openAppAs,
  openBeside,
  picture,
}) => {
  const hana = phoneOf(backend, HANA_PHONE);
  const sofia = await openAppAs(SOFIA);
  await openChannel(sofia, 'sch');
  await button(sofia, 'New SMS').click();
  await sofia.getByRole('searchbox', { name: 'Search by name...' }).fill('Hana');
  await button(sofia, /^Hana Wells/).click();
  await sofia.getByRole('radio', { name: /^#sch/ }).click();
  await sofia.getByRole('textbox', { name: 'Message' }).fill('Can you bring the blue bag?');
  await picture('new-text');
  await loseAnswer(sofia, '**/functions/v1/twilio-sms', 3);
  await button(sofia, 'Send SMS').click();
  await answer(sofia, 'OK');
  await button(sofia, 'Send SMS').click();
  await expect(sofia.getByRole('heading', { name: 'Hana Wells' })).toBeVisible();
  // The first attempt ended in an alert and the second in the conversation, yet the phone must
  // hold a single text: sending again must not make a second one.
  expect(await hana.received()).toHaveLength(1);

  const ask = async () => {
    await button(sofia, /^Request Shift Confirmation/).click();
    await picture('shift-confirmation');
    await button(sofia, 'Send Request').click();
    await expect(shown(sofia, 'Confirmation request sent')).toBeVisible();
  };
  await ask();
  // The telephone service reports later that the text didn't arrive, so she asks again.
  const texts = backend.serviceClient().from('communication_logs');
  await texts.update({ status: 'undelivered' }).eq('phone', HANA_PHONE).throwOnError();
  await ask();
  // Takes the newest text, so the code is the one from the second request. The empty first place
  // skips the whole match and keeps the three digits.
  const [, code] = /Reply (\d{3}) to confirm/.exec((await hana.received()).at(-1)!.text)!;

  const app = await openBeside('hana@sentrova.test');
  // Goes up to the parent of the first upcoming shift, so that Confirm is looked for beside that
  // shift and not beside another.
  const nextShift = button(app, /^Upcoming/)
    .first()
    .locator('..');
  const confirm = nextShift.getByRole('button', { name: 'Confirm' });
  await expect(confirm).toBeVisible();
  // A wrong code that is close to the right one: '412' becomes '413', while '999' goes down to
  // '998' because 1000 would have four digits. It must confirm nothing.
  await hana.text(code === '999' ? '998' : String(Number(code) + 1));
  await expect(sofia.getByText('Confirmation request sent')).toBeVisible();
  await expect(confirm).toBeVisible();
  await hana.text(code!);
  await expect.poll(async () => (await hana.received()).at(-1)!.text).toContain('You are confirmed');
  await expect(confirm).toBeHidden();
  await expect(sofia.getByText('Confirmation request sent')).toBeHidden();
});

test('what nobody has claimed is given to a team', async ({ backend, openAppAs, openBeside, picture }) => {
  // Sends no team number afterwards, which leaves the text under Pending.
  await phoneOf(backend, '+16465550188').text('Did somebody find a red jacket?');
  const ada = await openAppAs(ADA);
  await button(ada, /^Comms/).click();
  await button(ada, /^SMS/).first().click();
  await button(ada, /^Pending/).click();
  await expect(button(ada, /red jacket/)).toBeVisible();
  await picture('pending-texts');
  await button(ada, /red jacket/).click();
  await answer(ada, 'Operations');
  await expect(button(ada, /red jacket/)).toBeHidden();

  const dario = await openBeside(DARIO);
  await openChannel(dario, 'ops');
  // This sender goes by number instead of name, and +16465550188 is shown as (646) 555-0188.
  await expect(button(dario, /^\(646\) 555-0188, 1 unread/)).toBeVisible();
});

test('a text that comes while the app is locked waits to be read', async ({ backend, openAppAs, page }) => {
  // Has to come before the app loads, so that the timers it starts run on the clock that is moved
  // on below.
  await page.clock.install();
  await openAppAs(DARIO);
  await openChannel(page, 'ops');
  await button(page, /^Grace Lin/).click();
  await expect(page.getByRole('textbox', { name: 'Type a message...' })).toBeVisible();
  // Five and a half minutes, in minutes and seconds.
  await page.clock.fastForward('05:30');
  await expect(page.getByRole('heading', { name: 'Session Locked' })).toBeVisible();

  await phoneOf(backend, GRACE_PHONE).text("I'm sick");
  // Counts who has read the text. single() with throwOnError fails unless exactly one text has
  // this body.
  const readers = async () => {
    const texts = backend.serviceClient().from('communication_logs').select('sms_message_reads (user_id)');
    return (await texts.eq('body', "I'm sick").single().throwOnError()).data.sms_message_reads.length;
  };
  // In this time, an app that isn't locked would show the text and mark it as read.
  await page.waitForTimeout(2_000);
  expect(await readers()).toBe(0);
  await unlock(page);
  // The conversation was open when the app locked, so unlocking is enough to have the text read,
  // without another tap.
  await expect.poll(readers).toBe(1);
});
