import path from 'node:path';

import type { Page } from '@playwright/test';

import { expect, test } from './journey';
import { answer, button, shown } from './person';

const PHOTO = path.join(__dirname, '../assets/icon.png');

async function openTab(page: Page, name: string): Promise<void> {
  await button(page, /Heat exhaustion/).click();
  await page.getByRole('tab', { name }).click();
}

test('a care team writes to each other, and adds a photo for all', async ({
  openAppAs,
  openBeside,
  picture,
}) => {
  const maya = await openAppAs('maya@sentrova.test');
  const owen = await openBeside('owen@sentrova.test');
  await openTab(maya, 'Chat');
  await openTab(owen, 'Chat');
  await maya.getByRole('textbox', { name: 'Message care team...' }).fill('He needs a blanket');
  await button(maya, 'Send').click();
  await expect(shown(owen, 'He needs a blanket')).toBeVisible();
  await picture('care-team-chat');

  await maya.getByRole('tab', { name: 'Actions' }).click();
  await owen.getByRole('tab', { name: 'Actions' }).click();
  await button(maya, /^Attach File/).click();
  await maya.getByRole('radio', { name: 'Injury Photo' }).click();
  await button(maya, 'Take Photo / Choose File').click();
  const chooser = maya.waitForEvent('filechooser');
  await answer(maya, 'Choose from Library');
  await (await chooser).setFiles(PHOTO);
  await expect(shown(maya, 'File added to chart.')).toBeVisible();
  await answer(maya, 'OK');
  await picture('chart-actions');
  await owen.getByRole('button', { name: 'Injury Photo', exact: true }).last().click();
  await expect(owen.getByRole('img', { name: 'Injury Photo' })).toBeVisible();
});
