import { cpSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';

import type { HostAnswer, HostQuestion } from '../testing';

import { Database } from './database';
import { startServer, type RunningServer } from './server';

/** Runs back ends for a test runner's worker, and ends with it. */

const HERE = path.join(__dirname, '..');
const SOURCE = { schema: path.join(HERE, 'schema'), seed: path.join(HERE, 'seed') };
/**
 * How long new back ends share the records of a demo day. Adding these takes as long as the rest of a start. What tests find
 * may be this much older.
 */
const DAY_LASTS_MS = 5 * 60_000;
const running = new Map<string, RunningServer>();
let day: { begunAt: number; folder: string; begins: Promise<void> } | undefined;

/** Copies tables with a current demo day into a new data folder. */
async function copyDay(to: string): Promise<void> {
  if (!day || Date.now() - day.begunAt > DAY_LASTS_MS) {
    if (day) remove(day.folder);
    const folder = mkdtempSync(path.join(tmpdir(), 'sentrova-day-'));
    day = { begunAt: Date.now(), folder, begins: beginDay(folder) };
  }
  const { folder, begins } = day;
  await begins;
  cpSync(folder, to, { recursive: true });
}

async function beginDay(folder: string): Promise<void> {
  const database = await Database.open(folder, SOURCE);
  await database.close();
}

const remove = (folder: string) => rmSync(folder, { recursive: true, force: true });

async function follow(question: HostQuestion): Promise<HostAnswer> {
  const { folder } = question;
  if (question.do === 'stop') {
    await running.get(folder)?.close();
    running.delete(folder);
    return { folder };
  }
  await copyDay(folder);
  const server = await startServer({
    ...SOURCE,
    host: '127.0.0.1',
    port: 0,
    folder,
    app: question.app,
    schedule: false,
  });
  running.set(folder, server);
  const { origin, tokens } = server.backend;
  return { folder, url: origin, publicKey: tokens.publicKey, serviceKey: tokens.serviceKey };
}

process.on('message', (question: HostQuestion) => {
  follow(question)
    .catch((error: Error): HostAnswer => ({ folder: question.folder, failure: error.stack }))
    .then((answer) => process.send?.(answer));
});

process.on('disconnect', () => {
  for (const folder of running.keys()) remove(folder);
  if (day) remove(day.folder);
  process.exit();
});
