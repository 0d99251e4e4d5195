import { expect, type BrowserContext, type Page } from '@playwright/test';

import { DEMO_PASSWORD, type TestBackend } from '../backend/testing';

/** Marks the onboarding, which the app shows once on every device, as done on this one. */
export async function skipFirstRun(context: BrowserContext): Promise<void> {
  await context.addInitScript(() => localStorage.setItem('sentrova_onboarding_completed', 'true'));
}

export async function signIn(page: Page, email: string, password = DEMO_PASSWORD): Promise<void> {
  await page.getByRole('textbox', { name: 'Email' }).fill(email);
  await page.getByRole('textbox', { name: 'Password' }).fill(password);
  await page.getByRole('button', { name: 'LOG IN' }).click();
}

/** Enters the password, for which the app asks after a restart or a long pause. */
export async function unlock(page: Page, password = DEMO_PASSWORD): Promise<void> {
  await page.getByRole('textbox', { name: 'Password' }).fill(password);
  await page.getByRole('button', { name: 'Unlock' }).click();
}

/** Waits until the tabs are there, which means that somebody is signed in. */
export async function seeTabs(page: Page): Promise<void> {
  // A question that the app asks at the start may cover the tabs.
  await expect(page.getByRole('button', { name: 'Resources', includeHidden: true })).toBeAttached();
}

export const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name });

/** The text where it is visible. Screens below the open one stay in the page, and may hold the same text. */
export const shown = (page: Page, text: string) =>
  page.getByText(text, { exact: true }).filter({ visible: true }).first();

/** Presses a button of the question that shows. */
export async function answer(page: Page, name: string): Promise<void> {
  await page.getByRole('alertdialog').getByRole('button', { name, exact: true }).click();
}

/** Waits until a sheet takes taps. It ignores them right after it has opened, when no person could have read it yet. */
export async function seeSheet(page: Page, title?: string): Promise<void> {
  await expect(page.getByRole('dialog').getByRole('heading', { name: title }).first()).toBeVisible();
  await page.waitForTimeout(400);
}

/** The server carries out the next changes that the page sends to this address, but the page gets no answer. */
export async function loseAnswer(page: Page, address: string, times = 1): Promise<void> {
  let left = times;
  await page.route(address, async (route) => {
    // The app may also read from this address at any time. Reads are let through.
    if (['GET', 'HEAD'].includes(route.request().method()) || left === 0) return route.fallback();
    left--;
    await route.fetch();
    await route.abort();
  });
}

/** Holds back the next change of each page at this address until all pages have sent theirs. */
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

/** Opens the sheet that shows the crew their call. */
export async function openCall(page: Page): Promise<void> {
  await button(page, 'Update status').click();
  await seeSheet(page);
}

export async function openConversation(page: Page, name: string): Promise<void> {
  await button(page, /^Comms/).click();
  await shown(page, name).click();
  // Until the conversation has covered the list, a test could still press the list, which shows the last message too.
  await expect(button(page, /^Comms/)).toBeHidden();
}

/** Draws a signature on the open pad, and accepts it. */
export async function drawSignature(page: Page): Promise<void> {
  const pad = page.getByLabel('Signature pad');
  await pad.waitFor();
  // Right after it has opened, the pad takes only a dot and no line.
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

/** The legacy id of somebody of the demo firm, by their mail address. */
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

/**
 * Waits until the browser has loaded the database engine that keeps messages, a few seconds after the start. On phones the
 * engine is part of the app. Call this before the app opens.
 */
export const messageStoreLoaded = (page: Page) => page.waitForResponse(/\.wasm$/);

export async function resetLink(backend: TestBackend, email: string): Promise<string> {
  const { data } = await backend.serviceClient().auth.admin.generateLink({ type: 'recovery', email });
  return `/reset-password?token_hash=${data.properties!.hashed_token}`;
}

/** Hands a link to the running app, as a phone does. */
export async function handOver(page: Page, link: string): Promise<void> {
  await page.evaluate((address) => {
    history.replaceState(null, '', address);
    postMessage('link');
  }, link);
}
