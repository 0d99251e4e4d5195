import { once } from 'node:events';
import path from 'node:path';

import type { FunctionBackend } from '../server/functionBackend';
import { Connections } from './connections';
import { connectOutside } from './outside';
import { closeGently, createFirmServer, startWork } from './server';
import { loadSettingsFile, readSettings } from './settings';
import { connectTelephone } from './telephone';
import { HostedTokens } from './tokens';

const PROJECT = path.join(__dirname, '../..');

/** Runs a real firm's server, beside its hosted project. */
async function main(): Promise<void> {
  loadSettingsFile(path.join(PROJECT, '.env.local'));
  const settings = readSettings();
  const database = new Connections(settings.databaseUrl);
  await database.asOwner((sql) => sql.query('select from letters.waiting limit 1'));
  const { origin, project, legacy, port } = settings;
  const telephone = settings.telephone && connectTelephone(settings.telephone, origin);
  const backend: FunctionBackend = {
    database,
    tokens: new HostedTokens(settings),
    outside: connectOutside(settings, telephone),
    origin,
    project,
    legacy,
  };

  const server = createFirmServer(backend, path.join(PROJECT, 'dist'), telephone);
  await once(server.listen(port), 'listening');
  console.log(`The server runs on port ${port}, for ${origin}`);
  const stopWork = startWork(backend, telephone);

  // A service manager tells every process to end, and npm passes that on, so it comes twice.
  await new Promise((resolve) => {
    for (const signal of ['SIGINT', 'SIGTERM'] as const) process.on(signal, resolve);
  });
  await Promise.all([stopWork(), closeGently(server)]).finally(() => process.exit(0));
}

main().catch((error: Error) => {
  console.error(error.message);
  process.exit(1);
});
