import axe, { type AxeResults } from 'axe-core';
import type { Page } from '@playwright/test';

/** Rules that find what is no fault here, and why it is none. */
const FALSE_ALARMS = {
  'label-content-name-mismatch': 'A count above a word is spoken after it, with what it counts.',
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

/** What slides or fades in is neither readable yet nor a dialog. Spinners turn on. */
async function atRest() {
  const ending = document
    .getAnimations()
    .filter(({ effect }) => Number.isFinite(effect?.getComputedTiming().endTime));
  await Promise.allSettled(ending.map(({ finished }) => finished));
}
