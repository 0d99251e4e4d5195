import { rmSync } from 'node:fs';
import type { AddressInfo } from 'node:net';
import { once } from 'node:events';
import path from 'node:path';
import { parseArgs } from 'node:util';

import type { Database } from '../../local/database';
import { serve } from '../../local/server';
import { Connections } from '../connections';
import { createFirmServer } from '../server';
import { readSettings } from '../settings';
import { HostedTokens } from '../tokens';
import { copyFirm, databaseAddress } from './copyFirm';
import { HostedDatabase } from './hostedDatabase';
import { newViewingKey, TrustingTokens } from './trustingTokens';

const BACKEND = path.join(__dirname, '../..');

/**
 * Starts a firm's server, and what stands in for its hosted project, on a PostgreSQL server. The project's address leads to
 * both, as tests know only one. What leaves the building is imitated.
 */
async function main(): Promise<void> {
  const { values } = parseArgs({
    options: {
      data: { type: 'string', default: '' },
      port: { type: 'string', default: '0' },
      app: { type: 'string' },
      temporary: { type: 'boolean' },
      schedule: { type: 'boolean' },
    },
    allowNegative: true,
  });
  // The system closes this process's input when the program that started it ends.
  process.stdin.resume().once('end', () => {
    rmSync(values.data, { recursive: true, force: true });
    process.exit();
  });
  await copyFirm(values.data);
  const viewingKey = process.env.VIEWING_KEY || newViewingKey();
  let firm = '';
  const { backend } = await serve(
    {
      database: new HostedDatabase(databaseAddress(values.data, 'platform')) as unknown as Database,
      tokens: new TrustingTokens(values.data, viewingKey),
    },
    {
      host: '127.0.0.1',
      port: Number(values.port),
      folder: values.data,
      schema: path.join(BACKEND, 'schema'),
      seed: path.join(BACKEND, 'seed'),
      app: values.app,
      schedule: false,
    },
    (request) => passOn(request, firm),
  );

  const { origin, outside, tokens, legacy } = backend;
  const settings = readSettings({
    EXPO_PUBLIC_SUPABASE_URL: origin,
    EXPO_PUBLIC_SUPABASE_ANON_KEY: tokens.publicKey,
    EXPO_PUBLIC_SERVER_URL: origin,
    SUPABASE_SECRET_KEY: tokens.serviceKey,
    DATABASE_URL: databaseAddress(values.data, 'postgres'),
    VIEWING_KEY: viewingKey,
  });
  const server = createFirmServer(
    {
      database: new Connections(settings.databaseUrl),
      tokens: new HostedTokens(settings),
      outside,
      origin,
      project: origin,
      legacy,
    },
    '',
  );
  await once(server.listen(0, '127.0.0.1'), 'listening');
  firm = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;

  console.log(`Address:     ${origin}`);
  console.log(`Public key:  ${tokens.publicKey}`);
  console.log(`Service key: ${tokens.serviceKey}`);
}

/** Asks the firm's server in place of the hosted project. */
async function passOn(request: Request, firm: string): Promise<Response> {
  const { pathname, search } = new URL(request.url);
  const headers = new Headers(request.headers);
  for (const name of ['host', 'connection', 'content-length']) headers.delete(name);
  const body = ['GET', 'HEAD'].includes(request.method) ? undefined : await request.arrayBuffer();
  return fetch(firm + pathname + search, { method: request.method, headers, body, redirect: 'manual' });
}

main().catch((error: Error) => {
  console.error(error);
  process.exit(1);
});
