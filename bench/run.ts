import { rmSync } from 'node:fs';
import path from 'node:path';

import { chromium, type Browser, type BrowserContext } from '@playwright/test';

import { startTestBackend, type TestBackend } from '../backend/testing';
import { buildForBrowser } from '../e2e/build';
import { chromiumPath } from '../scripts/chromium.mjs';

const ROUNDS = 9;
const SLOWED = 4;
const EMPTY_APP = path.join(__dirname, 'empty-app');
const THIS_APP = path.join(__dirname, '..');

interface Start {
  name: string;
  app: string;
  /** The text by which a person knows that the first screen is there. */
  firstText: string;
  /** Leaves in the browser what it remembers from earlier, such as a signed-in person. */
  prepare?(context: BrowserContext, backend: TestBackend): Promise<void>;
}

/** The first is what the others are compared with. */
const STARTS: Start[] = [
  { name: 'An empty app', app: EMPTY_APP, firstText: 'Hello' },
  { name: 'This app', app: THIS_APP, firstText: 'Sentrova' },
];

async function main(): Promise<void> {
  const builds = new Map([EMPTY_APP, THIS_APP].map((app) => [app, buildForBrowser(app)]));
  const backends = new Map<string, TestBackend>();
  for (const [app, folder] of builds) backends.set(app, await startTestBackend({ app: folder }));
  const browser = await chromium.launch({ executablePath: chromiumPath() });
  try {
    const times = new Map<Start, number[]>(STARTS.map((start) => [start, []]));
    // The first round warms up and is not counted. Taking turns, first one way, then the other, keeps it fair.
    for (let round = 0; round <= ROUNDS; round++) {
      for (const start of round % 2 ? STARTS : STARTS.toReversed()) {
        const milliseconds = await measure(browser, start, backends.get(start.app)!);
        if (round > 0) times.get(start)!.push(milliseconds);
      }
      console.log(`Round ${round} of ${ROUNDS}`);
    }
    report(times);
  } finally {
    await browser.close();
    for (const backend of backends.values()) await backend.stop();
    for (const folder of builds.values()) rmSync(folder, { recursive: true, force: true });
  }
}

/** Milliseconds from opening the address until the first screen is painted and a tap would be answered. */
async function measure(browser: Browser, start: Start, backend: TestBackend): Promise<number> {
  const context = await browser.newContext({ viewport: { width: 390, height: 844 } });
  try {
    await start.prepare?.(context, backend);
    const page = await context.newPage();
    const session = await context.newCDPSession(page);
    await session.send('Emulation.setCPUThrottlingRate', { rate: SLOWED });
    await page.addInitScript(watchForText, start.firstText);
    await page.goto(backend.url, { waitUntil: 'commit' });
    const opened = await page.waitForFunction(() => (window as { openedAfter?: number }).openedAfter);
    return (await opened.jsonValue())!;
  } finally {
    await context.close();
  }
}

/** Runs in the page. Once the text is there, a task queued after the next frame runs when a tap's would. */
function watchForText(text: string): void {
  const observer = new MutationObserver(() => {
    if (!document.getElementById('root')?.textContent?.includes(text)) return;
    observer.disconnect();
    requestAnimationFrame(() => {
      const { port1, port2 } = new MessageChannel();
      port1.onmessage = () => Object.assign(window, { openedAfter: performance.now() });
      port2.postMessage(null);
    });
  });
  observer.observe(document, { childList: true, subtree: true, characterData: true });
}

function report(times: Map<Start, number[]>): void {
  const medians = [...times].map(([{ name }, all]) => ({ name, median: median(all) }));
  const base = medians[0]!.median;
  console.log(`\nFrom opening to the first screen, processor slowed ${SLOWED} times, median of ${ROUNDS}:`);
  for (const { name, median } of medians) {
    const ratio = (median / base).toFixed(2);
    console.log(`${name.padEnd(16)} ${median.toFixed(0).padStart(6)} ms   ${ratio} times an empty app`);
  }
}

function median(values: number[]): number {
  return values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)]!;
}

main().catch((error: Error) => {
  console.error(error);
  process.exitCode = 1;
});
