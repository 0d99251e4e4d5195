import { defineConfig } from '@playwright/test';

import { browserWith } from './e2e/browser';

/** Pictures show the app in both of its looks, so every journey is then made in each. */
const looks: ('dark' | 'light')[] = process.env.SCREENSHOTS ? ['dark', 'light'] : ['dark'];

export default defineConfig({
  testDir: 'e2e',
  globalSetup: './e2e/setup.ts',
  // Other checks run beside the journeys, and each journey file has a back end of its own.
  workers: '50%',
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
