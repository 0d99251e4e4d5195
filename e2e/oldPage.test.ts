import { browserWith } from './browser';
import { expect, test } from './journey';
import { resetLink, shown } from './person';

// People's browsers keep the pages that they leave.
test.use({ launchOptions: { ...browserWith(), ignoreDefaultArgs: ['--disable-back-forward-cache'] } });

test("a browser's back brings no page back from before somebody left a reset link", async ({
  backend,
  openApp,
}) => {
  const page = await openApp({ path: await resetLink(backend, 'vera@sentrova.test') });
  await expect(shown(page, 'vera@sentrova.test')).toBeVisible();
  await page.goto(`${backend.url}/?again`);
  await expect(shown(page, 'vera@sentrova.test')).toBeVisible();
  await page.getByRole('button', { name: 'Sign In', exact: true }).click();
  await expect(page.getByRole('heading', { name: 'Welcome!' })).toBeVisible();

  while (!page.url().endsWith('again')) await page.goBack();
  await page.evaluate(() => history.back());
  await expect(page).not.toHaveURL(/again/);
  await expect(page.getByRole('heading', { name: 'Welcome!' })).toBeVisible();
  await expect(page.getByRole('heading', { name: 'Set New Password' })).toBeHidden();
});
