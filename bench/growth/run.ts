import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { parseArgs } from 'node:util';

import { growFirm, type GrownFirm } from './firm';
import { timeWrites } from './writes';

/** Nobody should wait longer than this for a screen's data, not counting the network. */
const MOST_MS = 300;
/** The most that a change of many shifts may take. Others who publish shifts wait as long. */
const MOST_FOR_MANY_MS = 2_000;
const HELP = `How long the app's reads, and changes of many shifts, take once the firm has worked for five years.
  --size 0.1   a part of the data, for a first look
  --stay       keeps the database until Ctrl+C, to look into it with psql`;

type Times = Record<string, number | string>;

async function main(): Promise<void> {
  const { values } = parseArgs({
    options: {
      size: { type: 'string', default: '1' },
      stay: { type: 'boolean' },
      help: { type: 'boolean' },
    },
  });
  if (values.help) return console.log(HELP);
  const firm = await growFirm(Number(values.size));
  try {
    report(await measure(firm), MOST_MS);
    report(new Map([['many shifts at once', await timeWrites(firm.folder)]]), MOST_FOR_MANY_MS);
    if (values.stay) {
      console.log(`\npsql --host ${firm.folder} --username postgres firm\nThe app finds it at ${firm.url}`);
      await once(process, 'SIGINT');
    }
  } finally {
    await firm.stop();
  }
}

async function measure({ url, examples }: GrownFirm): Promise<Map<string, Times>> {
  const results = mkdtempSync(path.join(tmpdir(), 'sentrova-times-'));
  try {
    const jest = path.join(__dirname, '../../node_modules/.bin/jest');
    const run = spawn(jest, ['--config', path.join(__dirname, 'jest.config.js'), '--runInBand', '--silent'], {
      env: {
        ...process.env,
        GROWN_FIRM: url,
        GROWN_EXAMPLES: JSON.stringify(examples),
        GROWN_RESULTS: results,
      },
      stdio: 'inherit',
    });
    const [exitCode] = await once(run, 'exit');
    // What could be measured is reported all the same.
    if (exitCode !== 0) process.exitCode = 1;
    return new Map(
      readdirSync(results).map((file) => [
        path.parse(file).name,
        JSON.parse(readFileSync(path.join(results, file), 'utf8')) as Times,
      ]),
    );
  } finally {
    rmSync(results, { recursive: true, force: true });
  }
}

function report(times: Map<string, Times>, mostMs: number): void {
  for (const [person, screens] of times) {
    console.log(`\n${person}`);
    for (const [screen, time] of Object.entries(screens)) {
      const isSlow = typeof time === 'string' || time > mostMs;
      console.log(`${String(time).padStart(6)} ms  ${screen}${isSlow ? '  <<<' : ''}`);
    }
  }
}

main().catch((error: Error) => {
  console.error(error);
  process.exitCode = 1;
});
