import type { Locator, Page } from '@playwright/test';

import type { TestBackend } from '../backend/testing';

const ARTICLES = 300;
const TITLE = 'Bench article';
const CHAPTERS = ['getting-started', 'shifts', 'comms', 'profile'];
const BODY = 'Read what stands there before anybody is moved, and tell whoever comes after. '.repeat(30);

/** Only the bench's own articles contain these characters. */
export const FIRST_LETTER = '7';
export const NEXT_LETTER = '8';
/** The titles of the first article with `FIRST_LETTER`, and of the first with both letters. */
export const FOUND_FIRST = `${TITLE} A`;
export const FOUND_NEXT = `${TITLE} B`;

/** Adds articles. The first third has neither letter, the next has one, the last has both. */
export async function fillManual(backend: TestBackend): Promise<void> {
  const articles = Array.from({ length: ARTICLES }, (_, index) => {
    const third = Math.floor((index * 3) / ARTICLES);
    const isFirst = index % (ARTICLES / 3) === 0;
    return {
      section: 'manual',
      title: isFirst && third > 0 ? [FOUND_FIRST, FOUND_NEXT][third - 1] : TITLE,
      subtitle: 'What to do',
      body: BODY + ['', FIRST_LETTER, FIRST_LETTER + NEXT_LETTER][third],
      metadata: { chapter: CHAPTERS[index % CHAPTERS.length] },
    };
  });
  await backend.serviceClient().from('support_items').insert(articles).throwOnError();
}

export async function goToSearch(page: Page): Promise<Locator> {
  await page.getByRole('button', { name: 'Resources' }).click();
  await page.getByRole('button', { name: /^Support Hub/ }).click();
  await page.getByRole('button', { name: 'Open the User Manual' }).click();
  const field = page.getByRole('searchbox', { name: 'Search the manual…' });
  await page.getByRole('button', { name: /^Getting Started/ }).waitFor();
  await field.focus();
  // People don't type any sooner after opening the search.
  await page.waitForTimeout(1000);
  return field;
}

export async function goOnSearching(page: Page): Promise<Locator> {
  const field = await goToSearch(page);
  await field.press(FIRST_LETTER);
  await page.getByText(FOUND_FIRST).waitFor();
  await page.waitForTimeout(1000);
  return field;
}
