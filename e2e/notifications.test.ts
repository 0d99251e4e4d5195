import type { Worker } from '@playwright/test';

import type { TestBackend } from '../backend/testing';
import { MAYA } from '../src/testing/people';

import { expect, test } from './journey';
import { signIn } from './person';

test('a notification tapped after the app has ended opens it at its screen', async ({
  backend,
  context,
  openAppAs,
}) => {
  await context.grantPermissions(['notifications']);
  const page = await openAppAs('maya@sentrova.test');
  const readBanners = async () => {
    await notifyMaya(backend);
    return page.evaluate(async () => (await (await navigator.serviceWorker.ready).getNotifications()).length);
  };
  await expect.poll(readBanners).toBeGreaterThan(0);
  await page.close();

  const newPage = await context.newPage();
  await newPage.goto(backend.url + (await tapBanner(context.serviceWorkers()[0]!)));
  await signIn(newPage, 'maya@sentrova.test');
  await expect(newPage.getByRole('heading', { name: 'Shifts' })).toBeVisible();
});

async function notifyMaya(backend: TestBackend): Promise<void> {
  const sofia = await backend.signedIn('sofia@sentrova.test');
  const notice = { category: 'shift', title: 'Schedule changed', body: 'See your shifts of next week.' };
  await sofia.functions.invoke('send_app_notification', { body: { recipients: [MAYA], ...notice } });
}

/**
 * Taps the notification, and returns the address that the tap opens. The browser itself would open it only if a person had
 * tapped.
 */
function tapBanner(worker: Worker): Promise<string> {
  return worker.evaluate(
    () =>
      new Promise<string>((resolve) => {
        const scope = self as unknown as { clients: object; registration: ServiceWorkerRegistration };
        Object.assign(scope.clients, { openWindow: async (address: string) => resolve(address) });
        void scope.registration.getNotifications().then(([notification]) => {
          self.dispatchEvent(Object.assign(new Event('notificationclick'), { notification, waitUntil() {} }));
        });
      }),
  );
}
