import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';

import { browserWith } from './browser';
import { fakeCamera, filmCode } from './fakeCamera';
import { expect, test } from './journey';
import { answer, button, shown } from './person';

const folder = mkdtempSync(path.join(tmpdir(), 'sentrova-wristband-'));
const film = path.join(folder, 'code.y4m');
test.use({ launchOptions: browserWith(...fakeCamera(film)) });
test.afterAll(() => rmSync(folder, { recursive: true, force: true }));

test('a wristband links to its own patient only', async ({ backend, openAppAs, context, picture }) => {
  const service = backend.serviceClient();
  const { data: other } = await service
    .from('charts')
    .update({ wristband_id: 'BAND-7' })
    .eq('patient_record', 'Marcus Feld')
    .select('reference_event')
    .single()
    .throwOnError();
  await service
    .from('events')
    .update({ use_qr_bands: true })
    .eq('bubble_id', other.reference_event!)
    .throwOnError();
  await context.grantPermissions(['camera']);
  const page = await openAppAs('maya@sentrova.test');
  await button(page, /Heat exhaustion/).click();
  await page.getByRole('tab', { name: 'Actions' }).click();

  filmCode(film, 'BAND-7');
  await button(page, /^Scan Wristband/).click();
  await expect(page.getByRole('alertdialog')).toContainText('Wristband BAND-7 belongs to Marcus Feld.');
  await picture('wristband-refused');
  await answer(page, 'OK');

  filmCode(film, 'BAND-8');
  await button(page, /^Scan Wristband/).click();
  await expect(page.getByRole('alertdialog')).toContainText('Wristband BAND-8 has been linked');
  await answer(page, 'OK');
  await expect(shown(page, 'Wristband: BAND-8')).toBeVisible();
});
