import type { LaunchOptions } from '@playwright/test';

import { chromiumPath } from '../scripts/chromium.mjs';

/** Off, as each new window would otherwise load two pages for its address bar, and a process in store. */
const ADDRESS_BAR = ['WebUIOmniboxPopup', 'WebUIOmniboxAimPopup', 'WebUIOmniboxFullPopup'];
/** Playwright also turns these off, but the browser takes only the last list. */
const OFF_ANYWAY = [
  ...['AvoidUnnecessaryBeforeUnloadCheckSync', 'DestroyProfileOnBrowserClose', 'PaintHolding'],
  ...['HttpsUpgrades', 'HttpsFirstBalancedModeAutoEnable', 'AvoidCorsURLLoaderRestartOnRedirect'],
  ...['MediaRouter', 'ThirdPartyStoragePartitioning', 'OptimizationHints', 'NetworkTimeServiceQuerying'],
  ...['AimEnabled', 'PreconnectToSearch'],
];
const FEATURES_OFF = [...ADDRESS_BAR, 'SpareRendererForSitePerProcess', ...OFF_ANYWAY];

/** The journeys' browser. It does without all that costs a page more time than it saves: pages live for seconds here. */
export function browserWith(...args: string[]): LaunchOptions {
  return {
    executablePath: chromiumPath(),
    args: [
      `--disable-features=${FEATURES_OFF.join()}`,
      '--js-flags=--no-opt,--no-maglev,--liftoff-only',
      ...args,
    ],
  };
}
