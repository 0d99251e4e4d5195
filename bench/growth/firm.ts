import { mkdtempSync, rmSync } from 'node:fs';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import path from 'node:path';

import { addressOf, connect, runFiles, startPostgresServer } from '../../backend/encounters/postgres/server';
import { authService } from '../../backend/local/auth/service';
import type { Database } from '../../backend/local/database';
import { localBackend } from '../../backend/local/localBackend';
import { restService } from '../../backend/local/rest/service';
import { sqlFiles } from '../../backend/local/tables';
import { Tokens } from '../../backend/local/tokens';
import { Connections } from '../../backend/production/connections';
import { functionsService } from '../../backend/server/functions/service';
import { createWebServer } from '../../backend/server/http';
import { answerOf, json } from '../../backend/server/requests';
import type { Examples } from './examples';

/** Settings like those of the hosted project on a small server. */
const SETTINGS = {
  jit: 'off',
  shared_buffers: '1GB',
  work_mem: '4MB',
  max_wal_size: '4GB',
  random_page_cost: '1.1',
};

export interface GrownFirm {
  /** The address at which the app finds the firm's back end. */
  url: string;
  /** The folder with the database's socket, for `psql`. */
  folder: string;
  examples: Examples;
  stop(): Promise<void>;
}

/** Starts a PostgreSQL server with the demo firm after five years, or with a part of that data. */
export async function growFirm(size: number): Promise<GrownFirm> {
  const postgres = await startPostgresServer(SETTINGS);
  try {
    const sizing = await connect(postgres.folder, 'platform', 'firm');
    await sizing.query(`alter database firm set growth.size = '${size}'`);
    await sizing.end();
    for (const file of sqlFiles(path.join(__dirname, 'data'))) {
      const begun = Date.now();
      await runFiles(postgres.folder, 'platform', [file]);
      console.log(`${path.basename(file)}: ${((Date.now() - begun) / 1000).toFixed(0)} s`);
    }
    const looking = await connect(postgres.folder, 'platform', 'firm');
    await looking.query('vacuum analyze');
    const [examples] = (await looking.query<Examples>('select * from growth.examples')).rows;
    await looking.end();
    const { url, close } = await serve(postgres.folder);
    const stop = async () => {
      await close();
      await postgres.stop();
    };
    return { url, folder: postgres.folder, examples: examples!, stop };
  } catch (error) {
    await postgres.stop();
    throw error;
  }
}

export async function serve(
  postgres: string,
  name = 'firm',
): Promise<{ url: string; close(): Promise<void> }> {
  const connections = new Connections(addressOf(postgres, 'postgres', name));
  const folder = mkdtempSync(path.join(tmpdir(), 'sentrova-grown-'));
  const database = connections as unknown as Database;
  const backend = localBackend({ database, tokens: new Tokens(folder), folder });
  const services = {
    '/rest/v1/': restService(),
    '/auth/v1/': authService(),
    '/functions/v1/': functionsService(),
  };
  const server = createWebServer(async (request) => {
    const { pathname } = new URL(request.url);
    const service = Object.entries(services).find(([prefix]) => pathname.startsWith(prefix))?.[1];
    return service ? answerOf(service, request, backend) : json({ message: 'Not found' }, 404);
  });
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  backend.origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  return {
    url: backend.origin,
    async close() {
      server.closeAllConnections();
      await new Promise((resolve) => server.close(resolve));
      await connections.close();
      rmSync(folder, { recursive: true, force: true });
    },
  };
}
