import { deepEqual, ok } from 'node:assert/strict';
import { execFileSync } from 'node:child_process';
import { readFileSync, rmSync } from 'node:fs';
import path from 'node:path';
import { Worker } from 'node:worker_threads';

import { DEMO_PASSWORD, startTestBackend, type TestBackend } from '../backend/testing';
import { putMayaToWork } from '../e2e/atWork';
import { buildForPhone } from '../e2e/build';

import { Phone } from './phone';
import { until } from './until';

const LIMIT_MS = 3 * 60_000;
const COMPILERS: Partial<Record<NodeJS.Platform, string>> = {
  linux: 'linux64-bin/hermesc',
  darwin: 'osx-bin/hermesc',
  win32: 'win64-bin/hermesc.exe',
};

/** Compiles the app for the phone's JavaScript engine, which reports what it doesn't know. */
function readAsPhone(bundle: string): void {
  const compiler = path.join(
    __dirname,
    '../node_modules/hermes-compiler/hermesc',
    COMPILERS[process.platform]!,
  );
  execFileSync(compiler, ['-w', '-dump-sema', bundle], { stdio: ['ignore', 'ignore', 'inherit'] });
}

/**
 * Ends the check after some minutes. The timer runs in a thread of its own, as an app that never lets go of the processor
 * would hold up all others.
 */
function endInTime(): void {
  const end = `
    require('node:fs').writeSync(2, 'The app still runs after ${LIMIT_MS / 60_000} minutes\\n');
    process.kill(0, 'SIGKILL');`;
  new Worker(`setTimeout(() => {${end}}, ${LIMIT_MS})`, { eval: true });
}

/** The others' phones must ring, though the writer doesn't open the app again. */
async function writeAndLock(phone: Phone, backend: TestBackend): Promise<void> {
  const { screen } = phone;
  const text = 'Please call me about the patient at gate 4';
  await screen.press(/^Comms/);
  await screen.press(/^Owen Reid/);
  await screen.type('Message Owen Reid...', text);
  await screen.press('Send');
  phone.lock();
  const notices = backend.serviceClient().from('app_notifications');
  await until(
    async () => (await notices.select('id').eq('body', text).throwOnError()).data.length > 0,
    () => 'A message rings no phone while its writer has locked theirs',
  );
  phone.unlock();
}

async function workAsMaya(phone: Phone, backend: TestBackend): Promise<void> {
  const unit = await putMayaToWork(backend, 'Available');
  const { screen } = phone;
  phone.start();
  await screen.press('Notifications Enabled');
  await screen.press('Location Enabled');
  await screen.type('Email', 'maya@sentrova.test');
  await screen.type('Password', DEMO_PASSWORD);
  await screen.press('LOG IN');
  await screen.see('Unit CART 1');
  phone.failOnce('A tap fails');
  ok(
    phone.log.some((line) => line.includes('A tap fails')),
    'Nobody learns that a tap has failed',
  );
  await writeAndLock(phone, backend);

  await screen.press('Resources');
  await screen.press(/^Uniform Store/);
  await screen.press('My Orders');
  await screen.see(/^Order #/);

  await phone.carryTo(40.7452, -73.9491);
  await phone.swipeAway();
  await phone.carryTo(40.7447, -73.9485);
  const { data: seen } = await backend
    .serviceClient()
    .from('cad_units')
    .select('current_latitude, current_longitude')
    .eq('id', unit.id)
    .single()
    .throwOnError();
  deepEqual(seen, { current_latitude: 40.7447, current_longitude: -73.9485 }, 'Dispatch lost the crew');
}

async function check(): Promise<void> {
  const folder = buildForPhone();
  try {
    const { fileMetadata } = JSON.parse(readFileSync(path.join(folder, 'metadata.json'), 'utf8'));
    const bundle = path.join(folder, fileMetadata.android.bundle);
    readAsPhone(bundle);
    const backend = await startTestBackend();
    endInTime();
    const phone = new Phone(bundle, backend.url);
    try {
      await Promise.race([phone.crash, workAsMaya(phone, backend)]);
    } catch (error) {
      console.error(`The app's own words:\n${phone.log.slice(-20).join('\n')}\n`);
      throw error;
    } finally {
      await backend.stop();
    }
  } finally {
    rmSync(folder, { recursive: true });
  }
}

check().then(
  () => process.exit(),
  (error) => {
    console.error(error);
    process.exit(1);
  },
);
