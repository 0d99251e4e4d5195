import { rmSync } from 'node:fs';
import path from 'node:path';

import type { HostAnswer, HostQuestion } from '../testing';

import { startServer, type RunningServer } from './server';

/** Runs back ends for a test runner's worker, and ends with it. */

const HERE = path.join(__dirname, '..');
const running = new Map<string, RunningServer>();

async function follow(question: HostQuestion): Promise<HostAnswer> {
  const { folder } = question;
  if (question.do === 'stop') {
    await running.get(folder)?.close();
    running.delete(folder);
    return { folder };
  }
  const server = await startServer({
    host: '127.0.0.1',
    port: 0,
    folder,
    schema: path.join(HERE, 'schema'),
    seed: path.join(HERE, 'seed'),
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
  for (const folder of running.keys()) rmSync(folder, { recursive: true, force: true });
  process.exit();
});
