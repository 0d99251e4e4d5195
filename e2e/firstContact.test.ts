import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';

import type { Page } from '@playwright/test';

import { letGraceWork } from './atWork';
import { browserWith } from './browser';
import { fakeCamera, filmCode } from './fakeCamera';
import { expect, test } from './journey';
import { legacyIdOf, shown } from './person';

const folder = mkdtempSync(path.join(tmpdir(), 'sentrova-camera-'));
const film = path.join(folder, 'code.y4m');
test.use({ launchOptions: browserWith(...fakeCamera(film)) });
test.afterAll(() => rmSync(folder, { recursive: true, force: true }));

test('a colleague writes first after scanning their card', async ({ backend, context, openAppAs }) => {
  filmCard(await legacyIdOf(backend, 'maya@sentrova.test'));
  await context.grantPermissions(['camera']);
  await letGraceWork(backend);
  const page = await openAppAs('grace@sentrova.test');
  await choosePerson(page, 'Maya Torres');
  await expect(page.getByRole('textbox', { name: 'Message' })).toBeVisible();
  await expect(shown(page, 'Maya Torres')).toBeVisible();
});

test('without a camera the typed ID counts, and only the right one', async ({
  backend,
  openAppAs,
  picture,
}) => {
  const hana = await legacyIdOf(backend, 'hana@sentrova.test');
  const asMaya = await backend.signedIn('maya@sentrova.test');
  const { data: people } = await asMaya.rpc('search_chat_users', { p_query: 'Hana' }).throwOnError();
  const { error } = await asMaya.rpc('find_or_create_dm', { p_other_user_id: people[0].id });
  expect(error).toMatchObject({ code: '42501' });

  const page = await openAppAs('maya@sentrova.test');
  await choosePerson(page, 'Hana Wells');
  await page.getByRole('tab', { name: 'Enter ID' }).click();
  const field = page.getByPlaceholder('XXXXXXXX');
  await field.fill('12345678');
  await page.getByRole('button', { name: 'Verify ID' }).click();
  await expect(page.getByText('ID does not match. Please check and try again.')).toBeVisible();
  await picture('first-contact-typed');
  await field.fill(hana.slice(-8));
  await page.getByRole('button', { name: 'Verify ID' }).click();
  await expect(page.getByRole('textbox', { name: 'Message' })).toBeVisible();
});

test('a scanned card asks its owner to connect', async ({ backend, context, openAppAs, picture }) => {
  filmCard(await legacyIdOf(backend, 'grace@sentrova.test'));
  await context.grantPermissions(['camera']);
  const page = await openAppAs('maya@sentrova.test');
  await page.getByRole('button', { name: 'Resources' }).click();
  await page.getByRole('button', { name: 'My ID' }).click();
  await expect(page.getByText('Present this code to check in or connect')).toBeVisible();
  await picture('digital-id');
  await page.getByRole('button', { name: "Scan Someone's ID" }).click();
  await expect(page.getByRole('heading', { name: 'Grace Lin' })).toBeVisible();
  await picture('digital-id-scanned');
  await page.getByRole('button', { name: 'Send Request' }).click();
  await expect(page.getByText('Request Sent!')).toBeVisible();
  const grace = await backend.signedIn('grace@sentrova.test');
  const { data: notices } = await grace.from('app_notifications').select('body').eq('category', 'team');
  expect(notices).toContainEqual({
    body: expect.stringContaining('Maya Torres has scanned your Digital ID'),
  });
});

function filmCard(uid: string): void {
  filmCode(film, JSON.stringify({ type: 'halvoric_id', version: 1, uid, ts: Date.now() }));
}

async function choosePerson(page: Page, name: string): Promise<void> {
  await page.getByRole('button', { name: /^Comms/ }).click();
  await page.getByRole('button', { name: /^DMs/ }).first().click();
  await page.getByRole('button', { name: 'New message' }).click();
  await page.getByPlaceholder('Search by name...').fill(name);
  await page.getByRole('button', { name }).filter({ visible: true }).click();
  await expect(page.getByText('Authorization Required')).toBeVisible();
}
