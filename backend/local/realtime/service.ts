import { STATUS_CODES, type IncomingMessage, type Server } from 'node:http';
import type { Duplex } from 'node:stream';

import { WebSocketServer } from 'ws';

import { isRecord } from '../../server/json';
import { identify, json, pathParts, readJson, Refusal, type Service } from '../../server/requests';
import type { Backend } from '../backend';
import type { Faults } from '../faults';
import { ChangeFeed } from './changes';
import { serveConnection } from './connection';
import { topicsOf } from './topics';

const SOCKET_PATH = '/realtime/v1/websocket';
const MAX_MESSAGE_BYTES = 3 * 1024 * 1024;

/** Adds the realtime socket to the server. Returns a function that closes it. */
export function attachRealtime(server: Server, backend: Backend, faults: Faults): () => void {
  const sockets = new WebSocketServer({ noServer: true, maxPayload: MAX_MESSAGE_BYTES });
  const topics = topicsOf(backend);
  const feed = new ChangeFeed(backend.database);
  const stopListening = backend.database.onChanges((changes) => feed.tell(changes, topics.channels));
  const cut = () => sockets.clients.forEach((socket) => socket.terminate());
  faults.onCut(cut);

  server.on('upgrade', (incoming: IncomingMessage, connection: Duplex, head: Buffer) => {
    connection.on('error', () => connection.destroy());
    const request = requestOf(incoming);
    void refusalOf(request, backend, faults).then(async (refusal) => {
      if (connection.destroyed) return;
      if (refusal) return connection.end(await rawResponse(refusal));
      const query = new URL(request.url).searchParams;
      sockets.handleUpgrade(incoming, connection, head, (socket) => {
        const version = query.get('vsn') === '2.0.0' ? '2.0.0' : '1.0.0';
        serveConnection({ socket, version, key: query.get('apikey')!, tokens: backend.tokens, topics, feed });
      });
    });
  });
  return () => {
    stopListening();
    cut();
  };
}

/** Takes broadcasts that clients send without a socket. */
export function realtimeService(): Service<Backend> {
  return async (request, backend) => {
    await identify(request, backend.tokens);
    const [api, broadcast, ...address] = pathParts(request, '/realtime/v1/') ?? [];
    if (request.method !== 'POST' || api !== 'api' || broadcast !== 'broadcast') {
      throw new Refusal(404, { message: 'Not found' });
    }
    const messages =
      address.length === 0 ? await listedMessages(request) : [await addressedMessage(request, address)];
    for (const { topic, event, payload } of messages) {
      topicsOf(backend).broadcast(`realtime:${topic}`, { type: 'broadcast', event, payload });
    }
    return new Response(null, { status: 202 });
  };
}

async function listedMessages(request: Request): Promise<Record<string, unknown>[]> {
  const body = await readJson(request).catch(() => null);
  const messages = isRecord(body) ? body.messages : null;
  const isWellFormed = (message: unknown) =>
    isRecord(message) && typeof message.topic === 'string' && typeof message.event === 'string';
  if (!Array.isArray(messages) || !messages.every(isWellFormed)) throw malformed();
  return messages;
}

/** The address names topic and event, the body is the payload. */
async function addressedMessage(request: Request, [topic, events, event, ...rest]: string[]) {
  if (!topic || events !== 'events' || !event || rest.length > 0)
    throw new Refusal(404, { message: 'Not found' });
  const isBinary = request.headers.get('content-type') === 'application/octet-stream';
  const payload = isBinary
    ? Buffer.from(await request.arrayBuffer())
    : await readJson(request).catch(() => null);
  if (payload === null) throw malformed();
  return { topic, event, payload };
}

function malformed(): Refusal {
  return new Refusal(422, { message: 'The messages are malformed' });
}

function requestOf(incoming: IncomingMessage): Request {
  const address = `http://localhost${incoming.url}`;
  return new Request(URL.canParse(address) ? address : 'http://localhost/');
}

/** Why no socket is opened, or null when it may be. */
async function refusalOf(request: Request, { tokens }: Backend, faults: Faults): Promise<Response | null> {
  const { pathname } = new URL(request.url);
  if (pathname !== SOCKET_PATH) return json({ message: 'Not found' }, 404);
  try {
    await identify(request, tokens);
    return await faults.next(pathname);
  } catch (error) {
    return error instanceof Refusal ? error.response : json({ message: 'Internal server error' }, 500);
  }
}

async function rawResponse(response: Response): Promise<string> {
  const body = await response.text();
  const status = `HTTP/1.1 ${response.status} ${STATUS_CODES[response.status] ?? ''}`;
  return `${status}\r\nconnection: close\r\ncontent-length: ${Buffer.byteLength(body)}\r\n\r\n${body}`;
}
