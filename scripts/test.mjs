import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';

import { OLDEST_POSTGRES } from './postgres.mjs';
import { signalGroup, start, stopOnSignals } from './processes.mjs';
import { installChromium, installPackages, installPostgres, requireNode, stopWith } from './setup.mjs';
import { hasPassedIn, readJourneys, readUnitTests } from './testResults.mjs';

/** A check that has printed nothing for this long hangs. Some, such as the linter, print only when they have finished. */
const LONGEST_SILENCE_MS = 20 * 60_000;
const NEWS_EVERY_MS = 15_000;
/** If tests fail in more files than this, it isn't by chance, and none are tried again. */
const MAX_FILES_TRIED_AGAIN = 5;

const results = mkdtempSync(path.join(tmpdir(), 'sentrova-test-'));
process.once('exit', () => rmSync(results, { recursive: true, force: true }));
const unitResults = path.join(results, 'unit.json');
const encounterResults = path.join(results, 'encounters.json');
const productionResults = path.join(results, 'production.json');
const journeyResults = path.join(results, 'journeys.json');
const jest = (outputFile, ...options) => [
  'jest/bin/jest.js',
  '--json',
  '--outputFile',
  outputFile,
  ...options,
];

/**
 * `readTests` reads how each test went; a check without it counts as one test. `only` returns the options for running some
 * files. `warmUp` runs before the check.
 */
const CHECKS = {
  types: { command: ['typescript/bin/tsc', '-p', '.'] },
  lint: { command: ['eslint/bin/eslint.js', '.', '--max-warnings', '0'] },
  format: { command: ['prettier/bin/prettier.cjs', '--check', '.'] },
  rows: { command: ['tsx/dist/cli.mjs', 'scripts/types.ts', '--check'] },
  phone: { command: ['tsx/dist/cli.mjs', 'phone/check.ts'] },
  // The unit tests and the journeys take longest and run side by side, so each gets half of the processor's cores.
  unit: {
    command: jest(unitResults, '--maxWorkers', '50%', '--selectProjects', 'app', 'backend'),
    // The app writes some days in the machine's language, and the tests expect English.
    environment: { LC_ALL: 'en_US.UTF-8' },
    // This test draws the whole app, and so fills the cache of translated packages. Otherwise each worker would translate
    // them all.
    warmUp: ['jest/bin/jest.js', '--runTestsByPath', 'src/screens/dispatch/dispatch.test.tsx'],
    readTests: () => readUnitTests(unitResults),
    only: (files) => ['--runTestsByPath', ...files],
  },
  encounters: {
    command: jest(encounterResults, '--maxWorkers', '2', '--selectProjects', 'encounters'),
    readTests: () => readUnitTests(encounterResults),
    only: (files) => ['--runTestsByPath', ...files],
  },
  // The tests of functions and pages once more, over a real firm's server.
  production: {
    command: jest(productionResults, '--maxWorkers', '2', '--config', 'backend/production/jest.config.js'),
    readTests: () => readUnitTests(productionResults),
    only: (files) => ['--runTestsByPath', ...files],
  },
  journeys: {
    command: ['@playwright/test/cli.js', 'test', '--reporter', 'list,json'],
    environment: { PLAYWRIGHT_JSON_OUTPUT_FILE: journeyResults },
    readTests: () => readJourneys(journeyResults),
    only: (files) => files,
  },
};

requireNode();
let names = process.argv.length > 2 ? process.argv.slice(2) : Object.keys(CHECKS);
const unknown = names.find((name) => !Object.hasOwn(CHECKS, name));
if (unknown) stopWith(`There is no check "${unknown}". There are: ${Object.keys(CHECKS).join(', ')}`);

stopOnSignals();
await installPackages();
if (names.includes('journeys')) await installChromium();
const onPostgres = names.filter((name) => ['encounters', 'production'].includes(name));
const leftOut = onPostgres.length > 0 && !(await installPostgres()) ? onPostgres : [];
names = names.filter((name) => !leftOut.includes(name));

const running = new Map();
const news = setInterval(tellNews, NEWS_EVERY_MS);
console.log(`Running ${names.join(', ')}`);
// The tables are made once before the tests, which would otherwise all make them at the same time. This takes a slow machine
// a minute.
const tablesMade = names.some((name) => CHECKS[name].readTests) && makeTables();
const outcomes = await Promise.all(names.map((name) => check(name)));
// Tests that failed only because the machine was busy pass now that it is calm.
for (const outcome of outcomes) await tryAgain(outcome);
clearInterval(news);

const passed = outcomes.reduce((sum, outcome) => sum + outcome.passed, 0);
const failed = outcomes.reduce((sum, outcome) => sum + outcome.failures.length, 0);
console.log(`\n${passed} passed, ${failed} failed`);
if (leftOut.length > 0) {
  console.log(
    `Left out: ${leftOut.join(', ')}, as this machine has no PostgreSQL ${OLDEST_POSTGRES} or newer`,
  );
}
process.exitCode = failed > 0 ? 1 : 0;

/** An error here isn't reported, as the tests will fail with the same one. */
function makeTables() {
  return start(process.execPath, ['node_modules/tsx/dist/cli.mjs', 'scripts/makeTables.ts']).ended;
}

async function check(name, files) {
  const { command, warmUp, environment, readTests, only } = CHECKS[name];
  if (readTests) await tablesMade;
  const startedAt = Date.now();
  if (warmUp && !files) await run(warmUp).ended;
  const child = run(files ? [...command, ...only(files)] : command, environment);
  running.set(name, child);
  const code = await child.ended;
  if (child.isStopped) return new Promise(() => {}); // The whole run is being ended, so this check has no result.
  running.delete(name);

  const outcome = { name, ...readOutcome(name, code) };
  const seconds = Math.round((Date.now() - startedAt) / 1000);
  if (outcome.failures.length > 0) {
    console.log(`\n✘ ${name} failed after ${seconds} s:\n${child.output.trimEnd()}\n`);
  } else {
    console.log(`✔ ${name}, ${seconds} s${only ? `: ${outcome.passed} tests` : ''}`);
  }
  return outcome;
}

function run([program, ...options], environment) {
  const child = start(process.execPath, [path.join('node_modules', program), ...options], {
    EXPO_OFFLINE: '1',
    EXPO_NO_TELEMETRY: '1',
    ...environment,
  });
  const silence = setTimeout(() => {
    child.output += `\nEnded, as it printed nothing for ${LONGEST_SILENCE_MS / 60_000} minutes.\n`;
    signalGroup(child, 'SIGKILL');
  }, LONGEST_SILENCE_MS);
  for (const stream of [child.stdout, child.stderr]) stream.on('data', () => silence.refresh());
  void child.ended.then(() => clearTimeout(silence));
  return child;
}

function readOutcome(name, code) {
  const { readTests = () => [{ hasPassed: code === 0 }] } = CHECKS[name];
  let tests = [];
  try {
    tests = readTests();
  } catch {
    // The check ended before it could write its results.
  }
  const failures = tests.filter(({ hasPassed }) => !hasPassed);
  const passed = tests.length - failures.length;
  // A runner that fails without a failed test has crashed, and one that ran no test has checked nothing.
  const isSound = code === 0 ? passed > 0 : failures.length > 0;
  return { tests, passed, failures: isSound ? failures : [...failures, { hasPassed: false }] };
}

/** Runs the files with failed tests once more. Tests that pass then count as passed, but are named, so that we mend them. */
async function tryAgain(outcome) {
  const { name, failures } = outcome;
  const files = [...new Set(failures.map(({ file }) => file))];
  if (files.length === 0 || files.length > MAX_FILES_TRIED_AGAIN || files.includes(undefined)) return;

  console.log(`Running once more what failed in ${name}`);
  const { tests } = await check(name, files);
  for (const failure of failures.filter((failure) => hasPassedIn(tests, failure))) {
    const file = path.relative('.', failure.file);
    console.log(`Passed at the second try: ${file} › ${failure.title ?? 'the whole file'}`);
    outcome.failures = outcome.failures.filter((other) => other !== failure);
    outcome.passed++;
  }
}

function tellNews() {
  for (const [name, child] of running) {
    const lastLine = child.output.trimEnd().split('\n').at(-1);
    console.log(`… ${name}: ${lastLine.trim().slice(0, 100) || 'running'}`);
  }
}
