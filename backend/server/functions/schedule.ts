import { readdirSync } from 'node:fs';
import path from 'node:path';

import type { FunctionBackend } from '../functionBackend';
import { findFunction } from './folder';
import { FUNCTIONS, functionsService } from './service';

const A_MINUTE_MS = 60_000;

/**
 * Calls all server functions with `everyMinute` each minute, with the service key. Returns what ends it after the functions
 * that are running.
 */
export function startSchedule(backend: FunctionBackend, folder = FUNCTIONS): () => Promise<void> {
  // A server with thousands of open connections can't read a folder, and the error would end it.
  const names = scheduledFunctions(folder);
  const service = functionsService(folder);
  async function run(name: string): Promise<void> {
    const request = new Request(`${backend.origin}/functions/v1/${name}`, {
      method: 'POST',
      headers: { apikey: backend.tokens.serviceKey },
    });
    const answer = await service(request, backend);
    if (!answer.ok) console.error(`${name} failed on schedule:`, await answer.text());
  }

  let running = Promise.resolve();
  const timer = setInterval(() => {
    running = Promise.all([running, ...names.map(run)]).then(() => {});
  }, A_MINUTE_MS);
  return async () => {
    clearInterval(timer);
    await running;
  };
}

function scheduledFunctions(folder: string): string[] {
  const names = readdirSync(folder).map((file) => path.parse(file).name);
  return names.filter((name) => findFunction(folder, name)?.everyMinute);
}
