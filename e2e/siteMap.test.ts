/*
 * Walks one user from the shifts list to the site map and to one place on it, first with the
 * network and then with the back end cut off. `openMap` and `findTent` run as a pair in both
 * halves. The download between them has to succeed first, since the second half reloads the page
 * and asks for the same tent again.
 */
import type { Page } from '@playwright/test';

import { BACK_END, expect, test } from './journey';
import { button, shown, unlock } from './person';

async function openMap(page: Page) {
  await button(page, /^Shifts/).click();
  await button(page, /Ironbridge Tip-Off Classic/)
    .first()
    .click();
  await button(page, 'Site Map').click();
}

/**
 * Needs the map open with the search closed, and leaves the place's card open. The name is typed
 * partly and in lower case, so the search must find "Main Treatment Tent" from "main treat".
 */
async function findTent(page: Page) {
  await button(page, /^Search locations/).click();
  await page.getByPlaceholder('Search by name, zone, or description').fill('main treat');
  await button(page, /^Main Treatment Tent/).click();
  await expect(button(page, 'Navigate')).toBeVisible();
}

test('Owen finds a tent on the site map and the way to it, also without a network', async ({
  openAppAs,
  picture,
}) => {
  const page = await openAppAs('owen@sentrova.test');
  await openMap(page);
  await expect(page.getByRole('img', { name: 'Map of the site' })).toBeVisible();
  await page.getByRole('radio', { name: 'Course' }).click();
  await picture('site-map');
  await button(page, /^Search locations/).click();
  await expect(shown(page, 'Hydration East')).toBeVisible();
  await picture('site-places');
  await button(page, 'Close').click();
  await findTent(page);
  await expect(shown(page, 'Zone B2 · Behind the north entrance')).toBeVisible();
  await picture('site-place');
  // Neither the place's card nor the search lies over the map's own buttons.
  for (const [width, height] of [
    [320, 568],
    [844, 390],
  ] as const) {
    // A click waits until the button itself would receive it, so anything lying over "Zoom out" at
    // this size makes the test time out.
    await page.setViewportSize({ width, height });
    await button(page, 'Zoom out').click();
  }
  await page.setViewportSize({ width: 390, height: 844 });
  await button(page, 'Navigate').click();
  await expect(page.getByRole('link', { name: 'Google Maps' })).toBeVisible();
  await button(page, 'Close').click();

  // The download has to fail once before it may succeed: the dialog must say so, and pressing the
  // same button again must then work.
  await page.route(BACK_END, (route) => route.abort());
  await button(page, 'Download map data for offline use').click();
  await expect(page.getByRole('alertdialog')).toContainText('Map not saved');
  await page.getByRole('alertdialog').getByRole('button', { name: 'OK' }).click();
  await page.unroute(BACK_END);
  await button(page, 'Download map data for offline use').click();
  await expect(shown(page, 'Map saved')).toBeVisible();

  // In a browser, the server has to check the password that unlocks the app. Only those requests are let through.
  await page.route('**/{rest,storage,functions,realtime}/**', (route) => route.abort());
  // Reloading drops what the page held in memory, so the map and the tent can't come from the
  // screens opened before.
  await page.reload();
  await unlock(page);
  await openMap(page);
  await findTent(page);
});
