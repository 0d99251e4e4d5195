import { rmSync } from 'node:fs';
import path from 'node:path';

import { chromium, type Browser, type BrowserContext, type Locator, type Page } from '@playwright/test';

import { startTestBackend, type TestBackend } from '../backend/testing';
import { buildForBrowser } from '../e2e/build';
import { signIn, skipFirstRun } from '../e2e/person';
import { chromiumPath } from '../scripts/chromium.mjs';

import { fillEvent, FIRST_DAY, goToEvent, goToNextDay, NEXT_DAY } from './largeEvent';
import { measureLiveChange } from './liveChange';
import {
  fillManual,
  FIRST_LETTER,
  FOUND_FIRST,
  FOUND_NEXT,
  goOnSearching,
  goToSearch,
  NEXT_LETTER,
} from './manual';
import { FIRST_UNIT, fillRoster, goToRoster } from './turnoutRoster';
import { watchStart, type Times } from './watchStart';

const ROUNDS = 9;
const PHONE = { width: 390, height: 844 };
const SLOWED = 4;
const EMPTY_APP = path.join(__dirname, 'empty-app');
const THIS_APP = path.join(__dirname, '..');
/** The demo firm always has a shift for Maya at this event, which runs now. */
const NEXT_SHIFT = 'Ironbridge Tip-Off Classic';
const CONSOLE = 'Dispatch Console';

/** A message among the newest of a long conversation. It isn't the last one, which lists of conversations show too. */
const SAID_THERE = 'It was 17:00 last week.';

/** How many calls and units are added to the dispatch board. */
const INCIDENTS = 300;
const UNITS = 80;
const NEWEST_CALL = `Row ${INCIDENTS}`;

/** How many shifts are added to today's on the schedulers' board. */
const SHIFTS = 300;
const FIRST_ROLE = 'Scribe · ';
/** The place of a shift that is seven screens further down. */
const LATER = 60;
const LATER_ROLE = 'Runner · ';

interface Start {
  name: string;
  app: string;
  /** The text by which a person knows that the first screen is there. */
  firstText: string;
  /** Fills the browser's storage with what the app remembers from earlier, such as the signed-in person. */
  prepare?(context: BrowserContext): Promise<void>;
  /** For a screen inside the app: goes to the place from which it is opened, and returns what has to be tapped. */
  goTo?(page: Page): Promise<Locator>;
  /** The key that opens the screen, in place of a tap. */
  key?: string;
  /** Whether the text is further down a long list, to which somebody scrolls at once. */
  isBelow?: boolean;
}

async function main(): Promise<void> {
  const builds = new Map([EMPTY_APP, THIS_APP].map((app) => [app, buildForBrowser(app)]));
  const backends = new Map<string, TestBackend>();
  for (const [app, folder] of builds) backends.set(app, await startTestBackend({ app: folder }));
  // Without this setting, the browser would parse a script again at its first error, but only while the bench watches.
  const args = ['--js-flags=--no-enable-lazy-source-positions'];
  const browser = await chromium.launch({ executablePath: chromiumPath(), args });
  try {
    const backend = backends.get(THIS_APP)!;
    const prepare = await rememberSignedIn(browser, backend, 'maya@sentrova.test', NEXT_SHIFT);
    const asDispatcher = await rememberSignedIn(browser, backend, 'dario@sentrova.test', CONSOLE);
    const asScheduler = await rememberSignedIn(browser, backend, 'sofia@sentrova.test', 'Dashboard');
    const running = await findRunningEvent(backend);
    await fillBoard(backend, running);
    await fillDay(backend, running);
    await fillEvent(backend);
    await fillRoster(backend, running);
    await fillManual(backend);
    /** The first start is the one to which all others are compared. */
    const starts: Start[] = [
      { name: 'An empty app', app: EMPTY_APP, firstText: 'Hello' },
      { name: 'Signed out', app: THIS_APP, firstText: 'LOG IN', prepare: skipFirstRun },
      { name: 'Signed in', app: THIS_APP, firstText: NEXT_SHIFT, prepare },
      { name: 'A conversation', app: THIS_APP, firstText: SAID_THERE, prepare, goTo: goToConversation },
      {
        name: 'A full board',
        app: THIS_APP,
        firstText: NEWEST_CALL,
        prepare: asDispatcher,
        goTo: goToBoard,
      },
      {
        name: 'A roster of 40 units',
        app: THIS_APP,
        firstText: FIRST_UNIT,
        prepare: asDispatcher,
        goTo: goToRoster,
      },
      {
        name: 'A day of 300 shifts',
        app: THIS_APP,
        firstText: FIRST_ROLE,
        prepare: asScheduler,
        goTo: goToShifts,
      },
      {
        name: 'Seven screens on',
        app: THIS_APP,
        firstText: LATER_ROLE,
        prepare: asScheduler,
        goTo: goToShifts,
        isBelow: true,
      },
      {
        name: 'An event of 1,000 shifts',
        app: THIS_APP,
        firstText: FIRST_DAY,
        prepare: asScheduler,
        goTo: goToEvent,
      },
      {
        name: 'Another day of it',
        app: THIS_APP,
        firstText: NEXT_DAY,
        prepare: asScheduler,
        goTo: goToNextDay,
      },
      {
        name: 'A search in the manual',
        app: THIS_APP,
        firstText: FOUND_FIRST,
        prepare,
        goTo: goToSearch,
        key: FIRST_LETTER,
      },
      {
        name: 'Its next letter',
        app: THIS_APP,
        firstText: FOUND_NEXT,
        prepare,
        goTo: goOnSearching,
        key: NEXT_LETTER,
      },
    ];
    const times = new Map<Start, Times[]>(starts.map((start) => [start, []]));
    // The first round warms up and is not counted. Each round reverses the order, so that no start always follows the same
    // one.
    for (let round = 0; round <= ROUNDS; round++) {
      for (const start of round % 2 ? starts : starts.toReversed()) {
        const measured = await measure(browser, start, backends.get(start.app)!);
        if (round > 0) times.get(start)!.push(measured);
      }
      console.log(`Round ${round} of ${ROUNDS}`);
    }
    report(times);
    const change = await measureChangeOnBoard(browser, backend, asDispatcher);
    console.log(
      `A change on the full board is work for ${change.toFixed(1)} ms, ${(change * SLOWED).toFixed(0)} ms on the slowed processor`,
    );
  } finally {
    await browser.close();
    for (const backend of backends.values()) await backend.stop();
    for (const folder of builds.values()) rmSync(folder, { recursive: true, force: true });
  }
}

/** Signs in, and returns a function that copies what the app has stored into another browser. */
async function rememberSignedIn(
  browser: Browser,
  { url }: TestBackend,
  email: string,
  firstText: string,
): Promise<Start['prepare']> {
  const context = await browser.newContext();
  await skipFirstRun(context);
  const page = await context.newPage();
  await page.goto(url);
  await signIn(page, email);
  await page.getByText(firstText).first().waitFor();
  await page.waitForLoadState('networkidle');
  const kept = await page.evaluate(() => {
    // With this entry the app would start locked, and the first screen would wait for its user.
    sessionStorage.removeItem('sentrova_last_activity');
    return { local: { ...localStorage }, session: { ...sessionStorage } };
  });
  await context.close();
  return async (next) => {
    await next.addInitScript(({ local, session }) => {
      Object.assign(localStorage, local);
      Object.assign(sessionStorage, session);
    }, kept);
  };
}

/** Opens the conversation and leaves it again, as most conversations have been open before. */
async function goToConversation(page: Page): Promise<Locator> {
  await page.getByRole('button', { name: /^Comms/ }).click();
  const thread = page.getByText('field-ops', { exact: true }).filter({ visible: true }).first();
  await thread.click();
  await page.getByText(SAID_THERE).first().waitFor();
  await page.getByRole('button', { name: /^Back/ }).click();
  await page.getByText(SAID_THERE).first().waitFor({ state: 'detached' });
  await page.waitForLoadState('networkidle');
  return thread;
}

async function findRunningEvent(backend: TestBackend): Promise<string> {
  const events = backend.serviceClient().from('events').select('bubble_id');
  const { data } = await events.eq('event_name', NEXT_SHIFT).single().throwOnError();
  return data.bubble_id;
}

async function fillBoard(backend: TestBackend, event_id: string): Promise<void> {
  const service = backend.serviceClient();
  const numbers = (count: number) => Array.from({ length: count }, (_, index) => index + 1);
  const units = numbers(UNITS).map((number) => ({
    bubble_id: `bench-${number}`,
    event_id,
    unit_id_searchable: `BENCH ${number}`,
    status: 'Available',
  }));
  await service.from('cad_units').insert(units).throwOnError();
  const incidents = numbers(INCIDENTS).map((number) => ({
    event_id,
    incident_num: 1000 + number,
    call_type: 'SICK',
    location: `Row ${number}`,
    involved_units: [`BENCH ${(number % UNITS) + 1}`],
  }));
  await service.from('cad_incidents').insert(incidents).throwOnError();
}

async function goToBoard(page: Page): Promise<Locator> {
  await page.getByText(CONSOLE).first().click();
  const event = page.getByRole('button', { name: NEXT_SHIFT }).filter({ visible: true });
  await event.waitFor();
  await page.waitForLoadState('networkidle');
  return event;
}

async function fillDay(backend: TestBackend, event: string): Promise<void> {
  const service = backend.serviceClient();
  // All shifts begin right now, so they belong to today in every time zone.
  const start = Date.now();
  const end = new Date(start + 8 * 60 * 60_000);
  const shifts = Array.from({ length: SHIFTS }, (_, index) => ({
    bubble_id: `bench-shift-${index}`,
    event,
    type: index === LATER ? 'Runner' : 'Scribe',
    status: 'Open',
    shift_start_date: new Date(start + index),
    shift_end_date: end,
  }));
  await service.from('shifts').insert(shifts).throwOnError();
}

/** Opens the schedulers' board and leaves it again, so that the phone has stored its shifts. */
async function goToShifts(page: Page): Promise<Locator> {
  await page.getByRole('button', { name: 'Resources' }).click();
  await page.getByRole('button', { name: /^Scheduling/ }).click();
  const tile = page.getByRole('button', { name: /^Active and Upcoming/ });
  await tile.click();
  await page.getByText(FIRST_ROLE).first().waitFor();
  await page.getByRole('button', { name: 'Back' }).filter({ visible: true }).last().click();
  await page.getByText(FIRST_ROLE).first().waitFor({ state: 'detached' });
  await page.waitForLoadState('networkidle');
  return tile;
}

async function measureChangeOnBoard(
  browser: Browser,
  backend: TestBackend,
  prepare: Start['prepare'],
): Promise<number> {
  const context = await browser.newContext({ viewport: PHONE });
  try {
    await prepare?.(context);
    const page = await context.newPage();
    await page.goto(backend.url);
    await (await goToBoard(page)).click();
    await page.getByText(NEWEST_CALL).waitFor();
    await page.waitForLoadState('networkidle');
    return await measureLiveChange(page, backend.serviceClient(), NEWEST_CALL);
  } finally {
    await context.close();
  }
}

async function measure(browser: Browser, start: Start, backend: TestBackend): Promise<Times> {
  const context = await browser.newContext({ viewport: PHONE });
  try {
    await start.prepare?.(context);
    const page = await context.newPage();
    const session = await context.newCDPSession(page);
    await session.send('Emulation.setCPUThrottlingRate', { rate: SLOWED });
    if (start.goTo) {
      await page.goto(backend.url);
      const tapped = await start.goTo(page);
      await page.evaluate(watchStart, start.firstText);
      if (start.isBelow) await page.evaluate(scrollOn);
      await (start.key ? tapped.press(start.key) : tapped.click());
    } else {
      await page.addInitScript(watchStart, start.firstText);
      await page.goto(backend.url, { waitUntil: 'commit' });
    }
    const times = await page.waitForFunction(() => (window as { startTimes?: Times }).startTimes);
    return (await times.jsonValue())!;
  } finally {
    await context.close();
  }
}

/** Runs in the page. Scrolls the visible list to its end in each frame, until the text is there. */
function scrollOn(): void {
  let shown = document.elementFromPoint(innerWidth / 2, innerHeight / 2);
  while (shown && shown.scrollHeight <= shown.clientHeight) shown = shown.parentElement;
  shown?.scrollBy(0, shown.scrollHeight);
  if (!(window as { startTimes?: Times }).startTimes) requestAnimationFrame(scrollOn);
}

function report(times: Map<Start, Times[]>): void {
  const medians = [...times].map(([{ name }, all]) => ({
    name,
    opened: median(all.map(({ openedAfter }) => openedAfter)),
    wait: median(all.map(({ openedAfter, splashPlayedAfter = NaN }) => openedAfter - splashPlayedAfter)),
  }));
  const base = medians[0]!.opened;
  console.log(
    `\nProcessor slowed ${SLOWED} times, medians of ${ROUNDS}, from opening, or from the tap, until the screen can be used:`,
  );
  for (const { name, opened, wait } of medians) {
    const ratio = (opened / base).toFixed(2);
    const afterSplash = Number.isNaN(wait) ? '' : `, ${wait.toFixed(0)} ms after the splash has played`;
    console.log(
      `${name.padEnd(24)} ${opened.toFixed(0).padStart(5)} ms, ${ratio} times an empty app${afterSplash}`,
    );
  }
}

function median(values: number[]): number {
  return values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)]!;
}

main().catch((error: Error) => {
  console.error(error);
  process.exitCode = 1;
});
