import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';

import { signalGroup, start, stopOnSignals } from './processes.mjs';
import { installChromium, installPackages, requireNode, stopWith } from './setup.mjs';

const LIMIT_MS = 20 * 60_000;
const NEWS_EVERY_MS = 15_000;

const results = mkdtempSync(path.join(tmpdir(), 'sentrova-test-'));
process.once('exit', () => rmSync(results, { recursive: true, force: true }));
const unitResults = path.join(results, 'unit.json');
const journeyResults = path.join(results, 'journeys.json');

/** `count` reads how many tests passed and failed; a check without it counts as one. */
const CHECKS = {
  types: { command: ['typescript/bin/tsc', '-p', '.'] },
  lint: { command: ['eslint/bin/eslint.js', '.', '--max-warnings', '0'] },
  format: { command: ['prettier/bin/prettier.cjs', '--check', '.'] },
  rows: { command: ['tsx/dist/cli.mjs', 'scripts/types.ts', '--check'] },
  phone: {
    command: ['expo/bin/cli', 'export', '--platform', 'android', '--output-dir', path.join(results, 'phone')],
  },
  // Half the processor's cores each: the two long ones run side by side.
  unit: {
    command: ['jest/bin/jest.js', '--maxWorkers', '50%', '--json', '--outputFile', unitResults],
    count: countUnitTests,
  },
  journeys: {
    command: ['@playwright/test/cli.js', 'test', '--reporter', 'list,json'],
    environment: { PLAYWRIGHT_JSON_OUTPUT_FILE: journeyResults },
    count: countJourneys,
  },
};

requireNode();
const names = process.argv.length > 2 ? process.argv.slice(2) : Object.keys(CHECKS);
const unknown = names.find((name) => !Object.hasOwn(CHECKS, name));
if (unknown) stopWith(`There is no check "${unknown}". There are: ${Object.keys(CHECKS).join(', ')}`);

stopOnSignals();
await installPackages();
if (names.includes('journeys')) await installChromium();

const running = new Map();
const news = setInterval(tellNews, NEWS_EVERY_MS);
console.log(`Running ${names.join(', ')}`);
const counts = await Promise.all(names.map(check));
clearInterval(news);

const passed = counts.reduce((sum, count) => sum + count.passed, 0);
const failed = counts.reduce((sum, count) => sum + count.failed, 0);
console.log(`\n${passed} passed, ${failed} failed`);
process.exitCode = failed > 0 ? 1 : 0;

async function check(name) {
  const { command, environment, count } = CHECKS[name];
  const [program, ...options] = command;
  const startedAt = Date.now();
  const child = start(process.execPath, [path.join('node_modules', program), ...options], {
    EXPO_OFFLINE: '1',
    EXPO_NO_TELEMETRY: '1',
    ...environment,
  });
  running.set(name, child);
  const limit = setTimeout(() => {
    child.output += `\nEnded, as it took longer than ${LIMIT_MS / 60_000} minutes.\n`;
    signalGroup(child, 'SIGKILL');
  }, LIMIT_MS);
  const code = await child.ended;
  if (child.isStopped) return new Promise(() => {}); // The whole run is being ended.
  clearTimeout(limit);
  running.delete(name);

  const counted = tally(code, count);
  const seconds = Math.round((Date.now() - startedAt) / 1000);
  const tests = count ? `: ${counted.passed} tests` : '';
  if (counted.failed > 0) {
    console.log(`\n✘ ${name} failed after ${seconds} s:\n${child.output.trimEnd()}\n`);
  } else if (counted.unsteady > 0) {
    console.log(
      `✔ ${name}, ${seconds} s${tests}, ${counted.unsteady} at the second try only:\n${child.output}`,
    );
  } else {
    console.log(`✔ ${name}, ${seconds} s${tests}`);
  }
  return counted;
}

/** A runner that fails without a failed test has crashed, and one that ran no test has checked nothing. */
function tally(code, count) {
  if (!count) return code === 0 ? { passed: 1, failed: 0 } : { passed: 0, failed: 1 };
  let counted = { passed: 0, failed: 0 };
  try {
    counted = count();
  } catch {
    // It ended before it could write its results.
  }
  const isSound = code === 0 ? counted.passed > 0 : counted.failed > 0;
  return isSound ? counted : { ...counted, failed: counted.failed + 1 };
}

function countUnitTests() {
  const { numPassedTests, numFailedTests, numRuntimeErrorTestSuites } = readJson(unitResults);
  return { passed: numPassedTests, failed: numFailedTests + numRuntimeErrorTestSuites };
}

function countJourneys() {
  const { stats, errors } = readJson(journeyResults);
  return {
    passed: stats.expected + stats.flaky,
    failed: stats.unexpected + errors.length,
    unsteady: stats.flaky,
  };
}

function readJson(file) {
  return JSON.parse(readFileSync(file, 'utf8'));
}

function tellNews() {
  for (const [name, child] of running) {
    const lastLine = child.output.trimEnd().split('\n').at(-1);
    console.log(`… ${name}: ${lastLine.trim().slice(0, 100) || 'running'}`);
  }
}
