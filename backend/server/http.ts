import { once } from 'node:events';
import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import type { Socket } from 'node:net';
import { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import type { ReadableStream } from 'node:stream/web';
import { setImmediate } from 'node:timers/promises';

/** In bytes. A photo fits in, or twelve minutes of dictation. */
const LARGEST_BODY = 16 * 1024 * 1024;

/** What each piece of a body counts towards the largest one at least: a piece of one byte takes some 250 bytes of memory. */
const SMALLEST_PIECE = 500;

/** A busy client may not notice in time that a quiet connection is being closed, and would lose its next request. */
const KEPT_ALIVE_MS = 60_000;

/** An HTTP server whose handler speaks the web's own Request and Response. Browser pages from anywhere may ask. */
export function createWebServer(
  answer: (request: Request) => Promise<Response>,
  largestBody = LARGEST_BODY,
): Server {
  return createServer({ keepAliveTimeout: KEPT_ALIVE_MS }, (incoming, outgoing) => {
    respond(incoming, outgoing, answer, largestBody).catch((error: NodeJS.ErrnoException) => {
      // A client that has gone away is no fault of ours.
      if (!['ERR_STREAM_PREMATURE_CLOSE', 'ECONNRESET'].includes(error.code ?? '')) console.error(error);
      outgoing.destroy();
    });
  });
}

async function respond(
  incoming: IncomingMessage,
  outgoing: ServerResponse,
  answer: (request: Request) => Promise<Response>,
  largestBody: number,
): Promise<void> {
  if (!outgoing.socket) await untilItsTurn(incoming.socket, outgoing);
  // By then, Node has told of all requests that came together. A quick answer to the first would hide that others were early.
  await setImmediate();
  const request = await toRequest(incoming, largestBody);
  const response =
    request instanceof Response
      ? request
      : request.method === 'OPTIONS'
        ? new Response(null, { status: 204 })
        : await answer(request);

  outgoing.statusCode = response.status;
  response.headers.forEach((value, name) => outgoing.setHeader(name, value));
  outgoing.setHeader('access-control-allow-origin', incoming.headers.origin ?? '*');
  outgoing.setHeader('access-control-allow-methods', 'GET,HEAD,POST,PUT,PATCH,DELETE,OPTIONS');
  outgoing.setHeader(
    'access-control-allow-headers',
    incoming.headers['access-control-request-headers'] ?? '*',
  );
  outgoing.setHeader(
    'access-control-expose-headers',
    'content-range,content-length,content-profile,location,date,x-supabase-api-version',
  );
  outgoing.setHeader('access-control-max-age', '600');
  outgoing.setHeader('cross-origin-resource-policy', 'cross-origin');

  if (response.body && incoming.method !== 'HEAD') {
    await pipeline(Readable.fromWeb(response.body as ReadableStream), outgoing);
  } else {
    outgoing.end();
  }
}

const waitingConnections = new WeakSet<Socket>();

/**
 * Waits until the answer before this one has ended, and for ever if the connection closes first. A client can have all of that
 * answer a moment before it ends, so one request may wait. A client that sends more would fill the memory, and is cut off.
 */
async function untilItsTurn(connection: Socket, outgoing: ServerResponse): Promise<void> {
  if (waitingConnections.has(connection)) connection.destroy();
  waitingConnections.add(connection);
  await once(outgoing, 'socket');
  waitingConnections.delete(connection);
}

/** The request with its body read whole, or the answer to one that cannot be taken. */
async function toRequest(incoming: IncomingMessage, largestBody: number): Promise<Request | Response> {
  let chunks: Buffer[] = [];
  let size = 0;
  for await (const chunk of incoming as AsyncIterable<Buffer>) {
    size += Math.max(chunk.length, SMALLEST_PIECE);
    // A body that is too large is still read to its end, as clients hear no answer while they are sending.
    if (size > largestBody) chunks = [];
    else chunks.push(chunk);
  }
  if (size > largestBody) return refusal(413, 'The body is too large');
  try {
    const headers = new Headers();
    for (const [name, value] of Object.entries(incoming.headers)) {
      for (const single of [value ?? []].flat()) headers.append(name, single);
    }
    return new Request(new URL(incoming.url ?? '/', `http://${incoming.headers.host ?? 'localhost'}`), {
      method: incoming.method,
      headers,
      body: size > 0 ? Buffer.concat(chunks) : undefined,
    });
  } catch {
    return refusal(400, 'Bad request');
  }
}

function refusal(status: number, message: string): Response {
  return new Response(JSON.stringify({ message }), {
    status,
    headers: { 'content-type': 'application/json' },
  });
}
