import type { Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import path from 'node:path';

import { serveApp } from '../server/appFiles';
import { startSchedule } from '../server/functions/schedule';
import { functionsService } from '../server/functions/service';
import { createWebServer } from '../server/http';
import { startSendingLetters } from '../server/outside/letters';
import { pageAt } from '../server/pages';
import { answerOf, json, type Service } from '../server/requests';
import { authService } from './auth/service';
import type { Backend } from './backend';
import { Database } from './database';
import { Faults } from './faults';
import { legacyService } from './legacy/service';
import { localService } from './local';
import { localBackend } from './localBackend';
import { paymentPage } from './outside/paymentPage';
import { deliverPushes } from './realtime/pushes';
import { attachRealtime, realtimeService } from './realtime/service';
import { restService } from './rest/service';
import { removeBrokenUploads } from './storage/files';
import { seedFiles } from './storage/seed';
import { storageService } from './storage/service';
import { Tokens } from './tokens';

/** The local back end also takes the project's files. */
const LARGEST_FILE = 100 * 1024 * 1024;

export interface ServerOptions {
  host: string;
  /** With 0, the system chooses a free port. */
  port: number;
  /** The data folder. */
  folder: string;
  schema: string;
  seed: string;
  /** A folder with a build of the app to serve beside the services, if there is one. */
  app?: string;
  /** Whether server functions run on their schedule. */
  schedule: boolean;
}

export interface RunningServer {
  backend: Backend;
  close(): Promise<void>;
}

export async function startServer(options: ServerOptions): Promise<RunningServer> {
  const database = await Database.open(options.folder, options);
  await removeBrokenUploads({ ...options, database });
  return serve({ database, tokens: new Tokens(options.folder) }, options);
}

/** Runs the services on this database. `firm` answers for functions and pages if a firm's own server is to have them. */
export async function serve(
  { database, tokens }: Pick<Backend, 'database' | 'tokens'>,
  options: ServerOptions,
  firm?: Service<Backend>,
): Promise<RunningServer> {
  await seedFiles({ ...options, database }, path.join(options.seed, 'files'));
  const faults = new Faults();
  const backend = localBackend({ database, tokens, folder: options.folder });

  const services: [prefix: string, service: Service<Backend>][] = [
    ['/rest/v1/', restService()],
    ['/auth/v1/', authService()],
    ['/storage/v1/', storageService()],
    ['/realtime/v1/', realtimeService()],
    ['/functions/v1/', firm ?? functionsService()],
    ['/api/1.1/', legacyService()],
    ['/local/', localService(faults)],
    ['/pay/', paymentPage],
  ];
  function findService(pathname: string): Service<Backend> | null {
    const service = services.find(([prefix]) => pathname.startsWith(prefix))?.[1];
    if (service) return service;
    const page = pageAt(pathname);
    return page && (firm ?? page);
  }
  const server = createWebServer(async (request) => {
    const { pathname } = new URL(request.url);
    const service = findService(pathname);
    if (!service && options.app) return serveApp(options.app, request);
    if (!service) return json({ message: 'no Route matched with those values' }, 404);
    const failure = await faults.next(pathname, request.method);
    return failure ?? answerOf(service, request, backend);
  }, LARGEST_FILE);
  const closeRealtime = attachRealtime(server, backend, faults);
  deliverPushes(backend);

  backend.origin = `http://${options.host}:${await listen(server, options)}`;
  const stopSchedule = options.schedule ? startSchedule(backend) : () => {};
  const stopLetters = options.schedule ? startSendingLetters(backend) : () => {};
  return {
    backend,
    async close() {
      await Promise.all([stopSchedule(), stopLetters()]);
      closeRealtime();
      server.closeAllConnections();
      await new Promise((resolve) => server.close(resolve));
      await database.close();
    },
  };
}

function listen(server: Server, { host, port }: ServerOptions): Promise<number> {
  return new Promise((resolve, reject) => {
    server.once('error', reject);
    server.listen(port, host, () => resolve((server.address() as AddressInfo).port));
  });
}
