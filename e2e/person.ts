import { expect, type BrowserContext, type Page } from '@playwright/test';

import { DEMO_PASSWORD } from '../backend/testing';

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
  await expect(page.getByRole('button', { name: 'Resources' })).toBeVisible();
}
