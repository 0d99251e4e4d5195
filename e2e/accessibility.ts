import axe, { type AxeResults } from 'axe-core';
import type { Page } from '@playwright/test';

/** Rules that find what is no fault here, and why it is none. */
const FALSE_ALARMS = {
  'label-content-name-mismatch': 'A count above a word is spoken after it, with what it counts.',
  'scrollable-region-focusable': 'Today’s browsers let the keyboard reach whatever scrolls.',
};

const RULES = {
  runOnly: { type: 'tag', values: ['wcag2a', 'wcag2aa', 'wcag21a', 'wcag21aa'] },
  rules: Object.fromEntries(Object.keys(FALSE_ALARMS).map((rule) => [rule, { enabled: false }])),
  resultTypes: ['violations'],
};

/** What would keep somebody from the open screen who hears it, uses a keyboard, or sees little. */
export async function barriersOn(page: Page): Promise<string[]> {
  await page.evaluate(atRest);
  const { violations } = await page.evaluate<AxeResults>(
    `(window.axe ? null : eval(${JSON.stringify(axe.source)}), window.axe.run(document, ${JSON.stringify(RULES)}))`,
  );
  return violations.flatMap(({ id, nodes }) =>
    nodes.map(({ html, failureSummary }) => `${id}: ${html}\n  ${failureSummary}`),
  );
}

/** What still slides or fades in isn't what people get to see. */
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
    // Some things move for ever.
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
