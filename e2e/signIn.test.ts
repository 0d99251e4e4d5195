import type { Mail } from '../backend/server/outside/outside';
import type { TestBackend } from '../backend/testing';

import { BACK_END, expect, test } from './journey';
import { answer, handOver, loseAnswer, resetLink, seeTabs, signIn, shown } from './person';

test('a first run leads over the permissions to the main screens', async ({ openApp, context, picture }) => {
  await context.grantPermissions(['geolocation', 'notifications']);
  const page = await openApp({ isFirstRun: true });
  await expect(page.getByRole('heading', { name: 'Get alerts when you need them most' })).toBeVisible();
  await picture('first-run-notifications');
  await page.getByRole('button', { name: 'Notifications' }).click();
  await expect(page.getByRole('heading', { name: 'Enable location for on-shift safety' })).toBeVisible();
  await picture('first-run-location');
  await page.getByRole('button', { name: 'Location Enabled' }).click();

  await expect(page.getByRole('heading', { name: 'Welcome!' })).toBeVisible();
  await picture('sign-in');
  await signIn(page, 'maya@sentrova.test');
  await seeTabs(page);
  await expect(page.getByRole('heading', { name: 'Dashboard' })).toBeVisible();
  await picture('home');

  await page.reload();
  await expect(page.getByRole('heading', { name: 'Session Locked' })).toBeVisible();
});

test('who signs out can sign in again, as somebody else too', async ({ openAppAs }) => {
  const page = await openAppAs('maya@sentrova.test');
  await page.getByRole('button', { name: 'Resources' }).click();
  await page.getByRole('button', { name: 'Log Out' }).click();
  await answer(page, 'Sign Out');

  await signIn(page, 'owen@sentrova.test');
  await page.getByRole('button', { name: 'Resources' }).click();
  await expect(shown(page, 'Owen Reid')).toBeVisible();
});

test('a wrong password and a dead network say so', async ({ openApp, context, picture }) => {
  const page = await openApp();
  const alert = page.getByRole('alert');
  await signIn(page, 'hana@sentrova.test', 'day-shift');
  await expect(alert).toContainText('password');
  await picture('sign-in-refused');

  await context.setOffline(true);
  await signIn(page, 'hana@sentrova.test');
  await expect(alert).toContainText('check your connection');
  await context.setOffline(false);

  await signIn(page, 'hana@sentrova.test');
  await seeTabs(page);
});

test('a forgotten password is replaced through the link in the mail', async ({
  backend,
  openApp,
  context,
  picture,
}) => {
  const page = await openApp();
  await page.getByRole('button', { name: 'Forgot password?' }).click();
  await page.getByRole('textbox', { name: 'Email Address' }).fill('sofia@sentrova.test');
  await page.getByRole('button', { name: 'Send Reset Link' }).click();
  await expect(page.getByRole('heading', { name: 'Check Your Email' })).toBeVisible();
  await picture('forgotten-password');

  await page.goto(await mailedLink(backend, 'sofia@sentrova.test'));
  await expect(page.getByRole('heading', { name: 'Set New Password' })).toBeVisible();
  await picture('new-password');
  await expect(page.getByRole('textbox', { name: 'New Password' })).toBeFocused();
  const enter = async (password: string) => {
    await page.getByRole('textbox', { name: 'New Password' }).fill(password);
    await page.getByRole('textbox', { name: 'Confirm Password' }).fill(password);
  };
  await enter('a better one');
  // One press sends the password up to three times.
  await loseAnswer(page, '**/auth/v1/user*', 3);
  const setPassword = page.getByRole('button', { name: 'Set Password & Sign In' });
  await setPassword.click();
  await expect(page.getByRole('alert')).toContainText('check your connection');
  // The server has already set the first password. The app must still remember that after another password has failed to
  // reach the server.
  await page.route(BACK_END, (route) => route.abort());
  await enter('the best one');
  await setPassword.click();
  await expect(page.getByRole('alert')).toBeHidden();
  await expect(page.getByRole('alert')).toContainText('check your connection');
  await page.unroute(BACK_END);
  await enter('a better one');
  await setPassword.click();
  await expect(page.getByRole('heading', { name: /^Hi Sofia/ })).toBeVisible();

  const otherPage = await context.newPage();
  await otherPage.goto(backend.url);
  await signIn(otherPage, 'sofia@sentrova.test', 'a better one');
  await seeTabs(otherPage);
});

test("a second person's reset link takes the place of the first one's, which can be tapped again", async ({
  backend,
  openApp,
}) => {
  const first = await resetLink(backend, 'vera@sentrova.test');
  const page = await openApp({ path: first });
  const newPassword = page.getByRole('textbox', { name: 'New Password' });
  await expect(shown(page, 'vera@sentrova.test')).toBeVisible();
  expect(page.url()).not.toContain('token');
  // The reset link also survives when the phone closes the app, or somebody reloads the page.
  await page.reload();
  await page.waitForTimeout(300);
  await page.reload();
  await expect(shown(page, 'vera@sentrova.test')).toBeVisible();
  await newPassword.fill('only for vera');

  await handOver(page, await resetLink(backend, 'hana@sentrova.test'));
  await expect(shown(page, 'hana@sentrova.test')).toBeVisible();
  await expect(newPassword).toHaveValue('');
  await page.getByRole('button', { name: 'Sign In', exact: true }).click();
  await expect(page.getByRole('heading', { name: 'Welcome!' })).toBeVisible();
  await handOver(page, first);
  await expect(shown(page, 'vera@sentrova.test')).toBeVisible();
  await page.getByRole('button', { name: 'Sign In', exact: true }).click();
  await expect(page.getByRole('heading', { name: 'Welcome!' })).toBeVisible();
  // Somebody who has left the reset screen isn't brought back to it.
  await page.reload();
  await expect(page.getByRole('textbox', { name: 'Email' })).toBeVisible();
  await expect(page.getByRole('heading', { name: 'Set New Password' })).toBeHidden();
});

test("a browser's forward brings back nobody's reset link", async ({ backend, openApp }) => {
  const page = await openApp();
  await handOver(page, await resetLink(backend, 'vera@sentrova.test'));
  await expect(shown(page, 'vera@sentrova.test')).toBeVisible();
  await page.getByRole('button', { name: 'Sign In', exact: true }).click();
  await expect(page.getByRole('heading', { name: 'Welcome!' })).toBeVisible();
  const newPassword = page.getByRole('textbox', { name: 'New Password' });
  // The browser takes a moment to go back, so going forward may need several tries.
  await expect(async () => {
    await page.goForward();
    await expect(newPassword).toBeVisible({ timeout: 1000 });
  }).toPass();
  await expect(newPassword).toBeFocused();
  await newPassword.fill('a way in');
  await page.getByRole('textbox', { name: 'Confirm Password' }).fill('a way in');
  await page.getByRole('button', { name: 'Set Password & Sign In' }).click();
  await expect(page.getByRole('alert')).toContainText('no longer works');
});

test('a reset link that comes while a password is being set waits for its turn', async ({
  backend,
  openApp,
}) => {
  const page = await openApp({ path: await resetLink(backend, 'vera@sentrova.test') });
  const field = page.getByRole('textbox', { name: 'New Password' });
  await expect(field).toBeFocused();
  await field.fill('only for vera');
  await page.getByRole('textbox', { name: 'Confirm Password' }).fill('only for vera');
  let letThrough = () => {};
  const held = new Promise<void>((resolve) => (letThrough = resolve));
  await page.route('**/auth/v1/user*', async (route) => {
    if (route.request().method() === 'PUT') await held;
    await route.fallback();
  });
  const sent = page.waitForRequest((request) => request.method() === 'PUT');
  await page.getByRole('button', { name: 'Set Password & Sign In' }).click();
  await sent;
  // While the new password is being sent, going back must do nothing: the next person at the device would get the account.
  await page.evaluate(() => history.back());

  await handOver(page, await resetLink(backend, 'hana@sentrova.test'));
  letThrough();
  await seeTabs(page);
  await answer(page, 'Sign Out');
  await expect(shown(page, 'hana@sentrova.test')).toBeVisible();
});

test('nobody signs in while a reset link is being opened', async ({ backend, openApp }) => {
  const page = await openApp({ path: await resetLink(backend, 'vera@sentrova.test') });
  const newPassword = page.getByRole('textbox', { name: 'New Password' });
  await expect(newPassword).toBeFocused();
  await newPassword.fill('only for vera');
  let letThrough = () => {};
  const held = new Promise<void>((resolve) => (letThrough = resolve));
  await page.route('**/auth/v1/verify*', async (route) => {
    await held;
    await route.fallback();
  });
  const link = await resetLink(backend, 'hana@sentrova.test');
  await handOver(page, link);
  await expect(page.getByRole('progressbar', { name: 'Opening your reset link' })).toBeVisible();
  await expect(newPassword.click({ trial: true, timeout: 500 })).rejects.toThrow('intercepts pointer events');
  await handOver(page, link);
  letThrough();
  await expect(shown(page, 'hana@sentrova.test')).toBeVisible();
  await expect(newPassword).toBeFocused();

  // Tapping a link that is used up changes nothing on the open reset screen.
  await newPassword.fill('only for hana');
  await handOver(page, link);
  await expect(newPassword).toHaveValue('only for hana');
  await handOver(page, '/reset-password?token_hash=used');
  await answer(page, 'OK');
  await expect(newPassword).toHaveValue('only for hana');
});

async function mailedLink(backend: TestBackend, address: string): Promise<string> {
  const answer = await fetch(`${backend.url}/local/mail`, { headers: { apikey: backend.serviceKey } });
  const mails = (await answer.json()) as Mail[];
  return mails.findLast(({ to }) => to === address)!.link!;
}
