import type { BrowserContext, Page } from '@playwright/test';

import type { TestBackend } from '../backend/testing';

import { expect, test } from './journey';
import { signIn } from './person';

test('a notification tapped after the app has ended opens it at its screen', async ({
  backend,
  context,
  openAppAs,
}) => {
  await context.grantPermissions(['notifications']);
  const page = await openAppAs('maya@sentrova.test');
  await expect.poll(() => notify(backend, 'Three open shifts match your role.')).toBe(1);

  const address = await tapBanner(context, page);
  const newPage = await context.newPage();
  await newPage.goto(backend.url + address);
  await signIn(newPage, 'maya@sentrova.test');
  await expect(newPage.getByRole('heading', { name: 'Shifts' })).toBeVisible();
});

/** How many devices the notice was sent to. */
async function notify(backend: TestBackend, body: string): Promise<number> {
  const owen = await backend.signedIn('owen@sentrova.test');
  const recipients = ['1700000000000x000000000000000001'];
  const notice = { category: 'shift', title: 'New shifts near you', body, data: { type: 'shift_digest' } };
  const { data } = await owen.functions.invoke('send_app_notification', { body: { recipients, ...notice } });
  return data.sent;
}

/** Taps the banner when the page that showed it has gone, and returns the address that is opened then. */
async function tapBanner(context: BrowserContext, page: Page): Promise<string> {
  const banner = () => page.evaluate(async () => (await (await navigator.serviceWorker.ready).getNotifications()).length);
  await expect.poll(banner).toBe(1);
  const worker = context.serviceWorkers()[0]!;
  await page.close();
  return worker.evaluate(async () => {
    // Only a person's tap may open a window.
    return new Promise<string>((resolve) => {
      const scope = self as unknown as { clients: object; registration: ServiceWorkerRegistration };
      Object.assign(scope.clients, { openWindow: async (address: string) => resolve(address) });
      void scope.registration.getNotifications().then(([notification]) => {
        self.dispatchEvent(Object.assign(new ExtendableEvent('notificationclick'), { notification }));
      });
    });
  });
}
