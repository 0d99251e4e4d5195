import { readdirSync, readFileSync } from 'node:fs';
import path from 'node:path';

import type { Page } from '@playwright/test';

import { expect, test } from './journey';
import { openConversation, shown, unlock } from './person';

const MOST_BYTES = 400_000;
const HOLD_MS = 400;

test('a large photo arrives small and without its place, and a reload loses no text, begun or just sent', async ({
  backend,
  openAppAs,
}) => {
  const page = await openAppAs('maya@sentrova.test');
  await openConversation(page, 'Owen Reid');
  const before = new Set(readdirSync(path.join(backend.folder, 'files')));

  await paste(page, '<style>td {}</style><img alt="The gate" src="gate.png">');
  await page.getByRole('button', { name: /^Remove clipboard/ }).click();
  await paste(page, '<table><tr><td>Gate</td><td>4</td></tr></table>', 'Gate\t4');
  await expect(field(page)).toHaveValue('Gate\t4');
  await expect(page.getByRole('button', { name: /^Remove/ })).toHaveCount(0);

  const chooser = page.waitForEvent('filechooser');
  await page.getByRole('button', { name: 'Add media' }).click();
  await page.getByRole('button', { name: 'Media Gallery' }).click();
  await (await chooser).setFiles({ name: 'gate.jpg', mimeType: 'image/jpeg', buffer: await takePhoto(page) });
  await page.getByRole('button', { name: 'Remove gate.jpg' }).waitFor();
  await field(page).fill('This gate?');
  await page.getByRole('button', { name: 'Send' }).click();
  await expect(field(page)).toHaveValue('');
  await page.getByRole('button', { name: 'Picture gate.jpg' }).waitFor();
  await expect(page.getByText('Sending...')).toHaveCount(0);

  const [stored] = readdirSync(path.join(backend.folder, 'files')).filter((name) => !before.has(name));
  const photo = readFileSync(path.join(backend.folder, 'files', stored!));
  expect(photo.length).toBeLessThan(MOST_BYTES);
  expect(photo.includes('Exif')).toBe(false);

  await hold(page, 'This gate?');
  await page.getByRole('button', { name: 'Reply', exact: true }).click();
  await expect(page.getByText('Replying to Maya')).toBeVisible();
  await field(page).fill('I mean the one at the');
  await expect.poll(() => page.evaluate(() => JSON.stringify(localStorage))).toContain('the one at the');
  await page.reload();
  await unlock(page);
  await openConversation(page, 'Owen Reid');
  await expect(field(page)).toHaveValue('I mean the one at the');

  await page.getByRole('button', { name: 'Send' }).click();
  await page.reload();
  await unlock(page);
  await openConversation(page, 'Owen Reid');
  await expect(shown(page, 'I mean the one at the')).toBeVisible();
  await expect(field(page)).toHaveValue('');
});

const field = (page: Page) => page.getByRole('textbox', { name: /^Message/ });

/** Pastes a picture that was copied together with this HTML and text, as Excel copies cells. */
async function paste(page: Page, html: string, text = ''): Promise<void> {
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write']);
  await page.evaluate(
    async (texts) => {
      const canvas = new OffscreenCanvas(8, 8);
      canvas.getContext('2d');
      await navigator.clipboard.write([new ClipboardItem({ ...texts, 'image/png': canvas.convertToBlob() })]);
    },
    { 'text/html': html, 'text/plain': text },
  );
  await field(page).press('Control+V');
}

/** A photo of twelve megapixels with much detail, and with the block in which a camera writes the place. */
async function takePhoto(page: Page): Promise<Buffer> {
  const address = await page.evaluate(() => {
    const canvas = document.createElement('canvas');
    [canvas.width, canvas.height] = [4000, 3000];
    const pen = canvas.getContext('2d')!;
    for (let spot = 0; spot < 40_000; spot++) {
      pen.fillStyle = `hsl(${(spot * 47) % 360} 50% ${(spot * 13) % 90}%)`;
      pen.fillRect((spot * 7919) % 4000, (spot * 104_729) % 3000, 8 + (spot % 30), 8 + (spot % 23));
    }
    return canvas.toDataURL('image/jpeg', 0.92);
  });
  const photo = Buffer.from(address.split(',')[1]!, 'base64');
  const place = Buffer.from('Exif\0\0MM\0*\0\0\0\x08\0\0\0\0\0\0', 'latin1');
  const segment = Buffer.from([0xff, 0xe1, 0, place.length + 2]);
  return Buffer.concat([photo.subarray(0, 2), segment, place, photo.subarray(2)]);
}

/** Presses long on a text with a finger, which lifts only after the menu has opened below it. */
async function hold(page: Page, text: string): Promise<void> {
  const { x, y } = (await page.getByText(text).last().boundingBox())!;
  const device = await page.context().newCDPSession(page);
  const touchPoints = [{ x: x + 10, y: y + 10 }];
  await device.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints });
  await page.waitForTimeout(HOLD_MS);
  await device.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
}
