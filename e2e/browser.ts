import type { LaunchOptions } from '@playwright/test';

import { chromiumPath } from '../scripts/chromium.mjs';

/** Features of the browser's address bar, for which each new window would load two pages. */
const ADDRESS_BAR = ['WebUIOmniboxPopup', 'WebUIOmniboxAimPopup', 'WebUIOmniboxFullPopup'];
/** Playwright turns these features off too, but the browser takes only the last list that it is given. */
const OFF_ANYWAY = [
  ...['AvoidUnnecessaryBeforeUnloadCheckSync', 'DestroyProfileOnBrowserClose', 'PaintHolding'],
  ...['HttpsUpgrades', 'HttpsFirstBalancedModeAutoEnable', 'AvoidCorsURLLoaderRestartOnRedirect'],
  ...['MediaRouter', 'ThirdPartyStoragePartitioning', 'OptimizationHints', 'NetworkTimeServiceQuerying'],
  ...['AimEnabled', 'PreconnectToSearch'],
];
const FEATURES_OFF = [...ADDRESS_BAR, 'SpareRendererForSitePerProcess', ...OFF_ANYWAY];

/**
 * The options of the browser that runs the journeys. Optimizations that take longer than they save are off, since a page
 * lives only for seconds here.
 */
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
