import { availableParallelism } from 'node:os';

import { defineConfig } from '@playwright/test';

import { browserWith } from './e2e/browser';

/** Screenshots show the app in its dark and its light look, so every journey then runs once in each. */
const looks: ('dark' | 'light')[] = process.env.SCREENSHOTS ? ['dark', 'light'] : ['dark'];

export default defineConfig({
  testDir: 'e2e',
  globalSetup: './e2e/setup.ts',
  // The journeys get half of the cores that the tests may use; "50%" would count all of the machine's. Other checks run
  // beside them, and each journey file has a back end of its own.
  workers: Math.max(1, Math.floor(availableParallelism() / 2)),
  timeout: 120_000,
  expect: { timeout: 20_000 },
  forbidOnly: Boolean(process.env.CI),
  reporter: 'list',
  projects: looks.map((look) => ({ name: look, use: { colorScheme: look } })),
  use: {
    launchOptions: browserWith(),
    viewport: { width: 390, height: 844 },
    deviceScaleFactor: 2,
    isMobile: true,
    hasTouch: true,
    locale: 'en-US',
    timezoneId: 'America/New_York',
    screenshot: 'only-on-failure',
  },
});
