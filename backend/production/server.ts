import type { Server } from 'node:http';

import { serveApp } from '../server/appFiles';
import type { FunctionBackend } from '../server/functionBackend';
import { startSchedule } from '../server/functions/schedule';
import { functionsService } from '../server/functions/service';
import { createWebServer } from '../server/http';
import { startSendingLetters } from '../server/outside/letters';
import { pageAt } from '../server/pages';
import { answerOf, type Service } from '../server/requests';
import type { Telephone } from './telephone';

/** How long the server finishes what it has begun, once it is told to end. */
const LAST_ANSWERS_MS = 10_000;
/** Proxies keep their connections open, and a connection that has just answered becomes idle. */
const CLOSE_IDLE_EVERY_MS = 100;

/** Answers what functions, pages and the app in browsers ask. The server keeps nothing itself, so several can run at once. */
export function createFirmServer(
  backend: FunctionBackend,
  app: string,
  telephone: Telephone | null = null,
): Server {
  const functions = functionsService();
  return createWebServer(async (request) => {
    const { pathname } = new URL(request.url);
    const service: Service<FunctionBackend> | null = pathname.startsWith('/functions/v1/')
      ? functions
      : pathname === '/phone' && telephone
        ? telephone.page
        : pageAt(pathname);
    return service ? answerOf(service, request, backend) : serveApp(app, request);
  });
}

/**
 * Does what nobody asks for: calls the functions of each minute, sends letters, and looks for texts. Returns what ends it after
 * what has begun.
 */
export function startWork(backend: FunctionBackend, telephone: Telephone | null): () => Promise<unknown> {
  const stopSchedule = startSchedule(backend);
  const stopLetters = startSendingLetters(backend);
  const stopLooking = telephone?.startLooking(backend);
  return () => {
    stopLooking?.();
    return Promise.all([stopSchedule(), stopLetters()]);
  };
}

/** Takes nothing new, and ends once all that was asked is answered, or after ten seconds. */
export async function closeGently(server: Server): Promise<void> {
  const closed = new Promise((resolve) => server.close(resolve));
  const closeIdle = setInterval(() => server.closeIdleConnections(), CLOSE_IDLE_EVERY_MS);
  const closeAll = setTimeout(() => server.closeAllConnections(), LAST_ANSWERS_MS);
  await closed;
  clearInterval(closeIdle);
  clearTimeout(closeAll);
}
