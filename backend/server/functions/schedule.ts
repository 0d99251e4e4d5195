import { readdirSync } from 'node:fs';
import path from 'node:path';

import type { FunctionBackend } from '../functionBackend';
import { findFunction } from './folder';
import { FUNCTIONS, functionsService } from './service';

const A_MINUTE_MS = 60_000;

/** Calls all server functions with `everyMinute` each minute, with the service key, as the hosted scheduler does. */
export function startSchedule(backend: FunctionBackend, folder = FUNCTIONS): () => void {
  const service = functionsService(folder);
  async function run(name: string): Promise<void> {
    const request = new Request(`${backend.origin}/functions/v1/${name}`, {
      method: 'POST',
      headers: { apikey: backend.tokens.serviceKey },
    });
    const answer = await service(request, backend);
    if (!answer.ok) console.error(`${name} failed on schedule:`, await answer.text());
  }

  const timer = setInterval(() => scheduledFunctions(folder).forEach((name) => void run(name)), A_MINUTE_MS);
  return () => clearInterval(timer);
}

function scheduledFunctions(folder: string): string[] {
  const names = readdirSync(folder).map((file) => path.parse(file).name);
  return names.filter((name) => findFunction(folder, name)?.everyMinute);
}
