import { expect, type BrowserContext, type Page } from '@playwright/test';

import { DEMO_PASSWORD, type TestBackend } from '../backend/testing';

/** What the app asks once on every device has been asked on this one. */
export async function skipFirstRun(context: BrowserContext): Promise<void> {
  await context.addInitScript(() => localStorage.setItem('sentrova_onboarding_completed', 'true'));
}

export async function signIn(page: Page, email: string, password = DEMO_PASSWORD): Promise<void> {
  await page.getByRole('textbox', { name: 'Email' }).fill(email);
  await page.getByRole('textbox', { name: 'Password' }).fill(password);
  await page.getByRole('button', { name: 'LOG IN' }).click();
}

/** An app that starts anew or was left alone asks for the password. */
export async function unlock(page: Page, password = DEMO_PASSWORD): Promise<void> {
  await page.getByRole('textbox', { name: 'Password' }).fill(password);
  await page.getByRole('button', { name: 'Unlock' }).click();
}

/** Whose tabs are there is signed in. */
export async function seeTabs(page: Page): Promise<void> {
  // What the app asks at the start may cover them.
  await expect(page.getByRole('button', { name: 'Resources', includeHidden: true })).toBeAttached();
}

export const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name });

/** The text where it can be seen: screens below stay in the page. */
export const shown = (page: Page, text: string) =>
  page.getByText(text, { exact: true }).filter({ visible: true }).first();

/** Presses a button of the question that shows. */
export async function answer(page: Page, name: string): Promise<void> {
  await page.getByRole('alertdialog').getByRole('button', { name, exact: true }).click();
}

/** What has just come takes no tap, as nobody sees it and taps that soon. On a busy machine the browser does. */
export async function seeSheet(page: Page, title?: string): Promise<void> {
  await expect(page.getByRole('dialog').getByRole('heading', { name: title }).first()).toBeVisible();
  await page.waitForTimeout(400);
}

/** The server does what it is asked there next, but nobody hears of it. */
export async function loseAnswer(page: Page, address: string, times = 1): Promise<void> {
  let left = times;
  await page.route(address, async (route) => {
    // The app may also read there at any time.
    if (['GET', 'HEAD'].includes(route.request().method()) || left === 0) return route.fallback();
    left--;
    await route.fetch();
    await route.abort();
  });
}

/** What they change there next is held until all of them have sent it. */
export async function sendTogether(pages: Page[], address: string): Promise<void> {
  let meet = () => {};
  const together = new Promise<void>((resolve) => (meet = resolve));
  let missing = pages.length;
  for (const page of pages) {
    await page.route(address, async (route) => {
      if (route.request().method() !== 'PATCH') return route.fallback();
      if (--missing === 0) meet();
      await together;
      return route.fallback();
    });
  }
}

/** What shows the crew their call. */
export async function openCall(page: Page): Promise<void> {
  await button(page, 'Update status').click();
  await seeSheet(page);
}

export async function openConversation(page: Page, name: string): Promise<void> {
  await button(page, /^Comms/).click();
  await shown(page, name).click();
  // Until then the list, which shows the last message too, can still be pressed.
  await expect(button(page, /^Comms/)).toBeHidden();
}

/** On the pad that shows. */
export async function drawSignature(page: Page): Promise<void> {
  const pad = page.getByLabel('Signature pad');
  await pad.waitFor();
  // Until then it takes only a dot.
  await page.waitForTimeout(400);
  const { x, y, width, height } = (await pad.boundingBox())!;
  const point = (step: number) =>
    [x + width * (0.4 + (step % 3) / 10), y + height * (0.3 + step / 25)] as const;
  await page.mouse.move(...point(0));
  await page.mouse.down();
  for (let step = 1; step <= 8; step++) await page.mouse.move(...point(step));
  await page.mouse.up();
  await button(page, 'Accept Signature').click();
}

/** Of somebody of the demo firm, by their mail address. */
export async function legacyIdOf(backend: TestBackend, email: string): Promise<string> {
  const { data } = await backend
    .serviceClient()
    .from('chat_users')
    .select('bubble_user_id')
    .eq('email', email)
    .single()
    .throwOnError();
  return data.bubble_user_id;
}

/** A browser fetches what keeps messages a few seconds after the start; a phone has it. Ask before the app opens. */
export const messageStoreLoaded = (page: Page) => page.waitForResponse(/\.wasm$/);

export async function resetLink(backend: TestBackend, email: string): Promise<string> {
  const { data } = await backend.serviceClient().auth.admin.generateLink({ type: 'recovery', email });
  return `/reset-password?token_hash=${data.properties!.hashed_token}`;
}

/** As a phone hands a link to the app that runs. */
export async function handOver(page: Page, link: string): Promise<void> {
  await page.evaluate((address) => {
    history.replaceState(null, '', address);
    postMessage('link');
  }, link);
}
