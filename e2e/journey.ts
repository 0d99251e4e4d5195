import path from 'node:path';

import {
  expect,
  test as base,
  type BrowserContext,
  type BrowserContextOptions,
  type Page,
} from '@playwright/test';

import { shareTestBackends, type TestBackend } from '../backend/testing';

import { barriersOn } from './accessibility';
import { seeTabs, signIn, skipFirstRun } from './person';

export { expect };

/**
 * Matches the app's requests to the back end, but not its live connection. Tests use it to cut the app off, while the app's
 * own files can still be loaded.
 */
export const BACK_END = '**/{rest,auth,storage,functions,realtime}/**';

const SIZES = { phone: { width: 390, height: 844 }, tablet: { width: 820, height: 1180 } };

export interface Journey {
  /** The back end of this journey's file, with the demo firm. */
  backend: TestBackend;
  /** Opens the app at phone size and waits until it shows something. */
  openApp(start?: Start): Promise<Page>;
  /** Opens the app and signs somebody of the demo firm in. */
  openAppAs(email: string): Promise<Page>;
  /** Opens the app on a second device, and signs somebody else of the demo firm in there. */
  openBeside(email: string, device?: BrowserContextOptions): Promise<Page>;
  /** Checks that everybody can use the open screen, and leaves pictures of it in `screenshots/` when asked for. */
  picture(name: string): Promise<void>;
}

interface Start {
  /** Whether the app has never run on this device. */
  isFirstRun?: boolean;
  /** The path that is opened, below the app's address. */
  path?: string;
}

interface Worker {
  backendFor(file: string): Promise<TestBackend>;
}

export const test = base.extend<Journey, Worker>({
  backendFor: [
    // Playwright reads from this pattern which fixtures are needed: none here.
    // eslint-disable-next-line no-empty-pattern
    async ({}, provide) => {
      const backends = shareTestBackends();
      let current: { file: string; backend: TestBackend } | undefined;
      await provide(async (file) => {
        if (current?.file !== file) {
          await current?.backend.stop();
          current = { file, backend: await backends.start({ app: process.env.APP_BUILD }) };
        }
        return current.backend;
      });
      await current?.backend.stop();
      await backends.stop();
    },
    { scope: 'worker' },
  ],

  backend: async ({ backendFor }, provide, { file }) => {
    const backend = await backendFor(file);
    await provide(backend);
    await backend.liftFaults();
  },

  openApp: async ({ backend, page, context, colorScheme }, provide) => {
    // The app follows its own theme setting, not the device's.
    await page.addInitScript(
      (mode) => (localStorage['sentrova_theme_mode'] ??= JSON.stringify(mode)),
      colorScheme,
    );
    const faults: Error[] = [];
    page.on('pageerror', (error) => faults.push(error));
    await provide(async ({ isFirstRun = false, path = '' } = {}) => {
      if (!isFirstRun) await skipFirstRun(context);
      await page.goto(backend.url + path);
      await expect(page.locator('#root')).toHaveText(/\S/);
      return page;
    });
    expect(faults, 'errors that nobody caught in the page').toEqual([]);
  },

  openAppAs: async ({ openApp }, provide) => {
    await provide(async (email) => {
      const page = await openApp();
      await signIn(page, email);
      await seeTabs(page);
      return page;
    });
  },

  openBeside: async ({ backend, browser }, provide) => {
    const devices: BrowserContext[] = [];
    await provide(async (email, options) => {
      const device = await browser.newContext(options);
      devices.push(device);
      await skipFirstRun(device);
      const page = await device.newPage();
      await page.goto(backend.url);
      await signIn(page, email);
      await seeTabs(page);
      return page;
    });
    for (const device of devices) await device.close();
  },

  picture: async ({ page, colorScheme }, provide) => {
    await provide(async (name) => {
      // An alert that is still fading out would cover the screen.
      if (!name.includes('alert'))
        await page.locator('[aria-live=assertive]').first().waitFor({ state: 'detached' });
      expect.soft(await barriersOn(page), `what keeps people from the screen "${name}"`).toEqual([]);
      if (!process.env.SCREENSHOTS) return;
      for (const [size, viewport] of Object.entries(SIZES)) {
        await page.setViewportSize(viewport);
        // The screen takes a moment to adapt to its new size.
        await page.waitForTimeout(1_000);
        const file = path.join(__dirname, '../screenshots', `${name}-${size}-${colorScheme}.png`);
        await page.screenshot({ path: file, animations: 'disabled' });
      }
      await page.setViewportSize(SIZES.phone);
    });
  },
});
