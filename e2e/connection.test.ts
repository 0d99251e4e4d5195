import { expect, test } from './journey';

test('the app reaches its back end', async ({ openApp, picture }) => {
  const page = await openApp();
  await expect(page.getByText('Connected')).toBeVisible();
  await picture('connected');
});

test('a back end that fails is told, and trying again helps', async ({ backend, openApp, picture }) => {
  await backend.fault({ kind: 'fail', path: '/rest/v1/', times: null });
  const page = await openApp();
  await expect(page.getByText("Can't reach the back end")).toBeVisible();
  await picture('not-connected');

  await backend.liftFaults();
  await page.getByRole('button', { name: 'Try again' }).click();
  await expect(page.getByText('Connected')).toBeVisible();
});
