/*
 * Plays one bingo game from setup to win, with Marcus as its maker and Grace and Elena marking for
 * different tents. Each tent has its own marks on the same items, and the first full line closes
 * the game for everybody. The three pages stay open while the game is won, so the news has to
 * reach them without a reload.
 */
import type { Page } from '@playwright/test';

import { ITEM_COUNT } from '../src/api/bingo/rules';

import { letGraceWork } from './atWork';
import { expect, test } from './journey';
import { answer, button, shown } from './person';

const EVENT = 'Ironbridge Tip-Off Classic';

async function openFromShift(page: Page) {
  await button(page, /^Shifts/).click();
  await button(page, new RegExp(EVENT)).first().click();
  await button(page, 'Festival Bingo').click();
}

/**
 * Without exact, "Item 1" would also match "Item 10" and the others that begin the same way.
 */
const cell = (page: Page, item: string) => page.getByRole('checkbox', { name: item, exact: true });

test('Marcus makes the first card, two tents mark, and the first full line ends the game for all', async ({
  backend,
  openAppAs,
  openBeside,
  picture,
}) => {
  await letGraceWork(backend);
  const marcus = await openAppAs('marcus@sentrova.test');
  await button(marcus, /^SOD event active: Ironbridge/)
    .first()
    .click();
  await button(marcus, 'Festival Bingo').click();
  await button(marcus, 'Create Bingo Game').click();
  await expect(shown(marcus, '0/24 items filled')).toBeVisible();
  await button(marcus, /^Suggest item 1$/).click();
  await expect(shown(marcus, '1/24 items filled')).toBeVisible();
  // The names count from 1, and fill replaces the text that the suggestion put into item 1.
  for (let item = 1; item <= ITEM_COUNT; item++) {
    await marcus.getByRole('textbox', { name: `Bingo item ${item}`, exact: true }).fill(`Item ${item}`);
  }
  await picture('bingo-setup');

  // Players don't see a game that isn't published.
  const grace = await openBeside('grace@sentrova.test');
  // Asks the backend as Grace, so this checks what she can read and not just what her screen
  // shows. The request is sent when it is awaited, which has to happen before Marcus publishes.
  const drafts = (await backend.signedIn('grace@sentrova.test')).from('bingo_games').select();
  expect((await drafts).data).toEqual([]);
  await button(marcus, 'Publish').click();
  await answer(marcus, 'Publish');
  await expect(cell(marcus, 'Item 1')).toBeVisible();

  await openFromShift(grace);
  const elena = await openBeside('elena@sentrova.test');
  await openFromShift(elena);
  for (const item of ['Item 1', 'Item 2', 'Item 3', 'Item 4']) {
    await cell(grace, item).click();
    await expect(cell(grace, item)).toBeChecked();
  }
  await cell(elena, 'Item 5').click();
  await expect(cell(elena, 'Item 5')).toBeChecked();
  await expect(cell(elena, 'Item 1')).not.toBeChecked();
  await picture('bingo-card');

  await cell(grace, 'Item 5').click();
  // Checked at the same time, since a message that goes away by itself could be gone before its
  // turn came.
  await Promise.all([
    expect(grace.getByText('Your tent got BINGO!')).toBeVisible(),
    expect(elena.getByText('Main Treatment Tent got BINGO!', { exact: true })).toBeVisible(),
    expect(marcus.getByText('Main Treatment Tent got BINGO!', { exact: true })).toBeVisible(),
  ]);
  for (const page of [marcus, grace, elena]) {
    await expect(shown(page, '🏆 Main Treatment Tent got BINGO!')).toBeVisible();
    await expect(shown(page, 'This game has ended')).toBeVisible();
  }
  await expect(cell(elena, 'Item 6')).toBeDisabled();
  await expect(marcus.getByText('BINGO!', { exact: true })).toBeHidden();
  await picture('bingo-won');
});
