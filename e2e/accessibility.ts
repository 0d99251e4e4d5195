import axe, { type AxeResults } from 'axe-core';
import type { Page } from '@playwright/test';

/** Rules that report faults where there are none, each with the reason. */
const FALSE_ALARMS = {
  'label-content-name-mismatch': 'A count above a word is spoken after it, with what it counts.',
  'scrollable-region-focusable': 'Today’s browsers let the keyboard reach whatever scrolls.',
};

const RULES = {
  runOnly: { type: 'tag', values: ['wcag2a', 'wcag2aa', 'wcag21a', 'wcag21aa'] },
  rules: Object.fromEntries(Object.keys(FALSE_ALARMS).map((rule) => [rule, { enabled: false }])),
  resultTypes: ['violations'],
};

/** Everything on the open screen that would keep out people who use a screen reader or a keyboard, or who see little. */
export async function barriersOn(page: Page): Promise<string[]> {
  await page.evaluate(atRest);
  const { violations } = await page.evaluate<AxeResults>(
    `(window.axe ? null : eval(${JSON.stringify(axe.source)}), window.axe.run(document, ${JSON.stringify(RULES)}))`,
  );
  return violations.flatMap(({ id, nodes }) =>
    nodes.map(({ html, failureSummary }) => `${id}: ${html}\n  ${failureSummary}`),
  );
}

/** Waits until the screen has come to rest: nobody uses it while it still slides or fades in. */
async function atRest(): Promise<void> {
  const isFinite = ({ effect }: Animation) => Number.isFinite(effect?.getComputedTiming().endTime);
  await Promise.allSettled(
    document
      .getAnimations()
      .filter(isFinite)
      .map(({ finished }) => finished),
  );
  await new Promise<void>((resolve) => {
    let pause: ReturnType<typeof setTimeout>;
    const changes = new MutationObserver(waitOn);
    // Some animations never end, so this waits for one second at most.
    const most = setTimeout(finish, 1000);
    function waitOn() {
      clearTimeout(pause);
      pause = setTimeout(finish, 100);
    }
    function finish() {
      clearTimeout(pause);
      clearTimeout(most);
      changes.disconnect();
      resolve();
    }
    changes.observe(document.body, { subtree: true, attributeFilter: ['style', 'class'] });
    waitOn();
  });
}
