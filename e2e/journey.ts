import path from 'node:path';

import { expect, test as base, type Page } from '@playwright/test';

import { startTestBackend, type TestBackend } from '../backend/testing';

export { expect };

const SIZES = { phone: { width: 390, height: 844 }, tablet: { width: 820, height: 1180 } };

interface Journey {
  /** The back end of this journey's file, with the demo firm. */
  backend: TestBackend;
  /** Opens the app at phone size and waits until it shows something. */
  openApp(): Promise<Page>;
  /** Leaves pictures of the open screen in `screenshots/`, when they were asked for. */
  picture(name: string): Promise<void>;
}

interface Worker {
  backendFor(file: string): Promise<TestBackend>;
}

export const test = base.extend<Journey, Worker>({
  backendFor: [
    // Playwright reads from the pattern what this needs: nothing.
    // eslint-disable-next-line no-empty-pattern
    async ({}, provide) => {
      let current: { file: string; backend: TestBackend } | undefined;
      await provide(async (file) => {
        if (current?.file !== file) {
          await current?.backend.stop();
          current = { file, backend: await startTestBackend({ app: process.env.APP_BUILD }) };
        }
        return current.backend;
      });
      await current?.backend.stop();
    },
    { scope: 'worker' },
  ],

  backend: async ({ backendFor }, provide, { file }) => {
    const backend = await backendFor(file);
    await provide(backend);
    await backend.liftFaults();
  },

  openApp: async ({ backend, page, colorScheme }, provide) => {
    // The app goes by its own setting, not by the device's.
    await page.addInitScript(
      (mode) => (localStorage['sentrova_theme_mode'] ??= JSON.stringify(mode)),
      colorScheme,
    );
    const faults: Error[] = [];
    page.on('pageerror', (error) => faults.push(error));
    await provide(async () => {
      await page.goto(backend.url);
      await expect(page.locator('#root')).toHaveText(/\S/);
      return page;
    });
    expect(faults, 'errors that nobody caught in the page').toEqual([]);
  },

  picture: async ({ page, colorScheme }, provide) => {
    await provide(async (name) => {
      if (!process.env.SCREENSHOTS) return;
      for (const [size, viewport] of Object.entries(SIZES)) {
        await page.setViewportSize(viewport);
        const file = path.join(__dirname, '../screenshots', `${name}-${size}-${colorScheme}.png`);
        await page.screenshot({ path: file, animations: 'disabled' });
      }
      await page.setViewportSize(SIZES.phone);
    });
  },
});
