import { once } from 'node:events';
import { type Server } from 'node:http';
import { mkdtempSync, rmSync } from 'node:fs';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import path from 'node:path';

import { RealtimeClient, type RealtimeChannel, type WebSocketLikeConstructor } from '@supabase/supabase-js';
import { WebSocket } from 'ws';

import { createWebServer } from '../../server/http';
import type { Backend } from '../backend';
import { Faults } from '../faults';
import { Tokens } from '../tokens';
import { attachRealtime, realtimeService } from './service';

const folder = mkdtempSync(path.join(tmpdir(), 'realtime-'));
const tokens = new Tokens(folder);
const faults = new Faults();
// These tests cover broadcasts, presence and tokens, which need no tables.
const backend = { tokens, database: { onChanges: () => () => {} } } as unknown as Backend;
const server: Server = createWebServer((request) => realtimeService()(request, backend));
const close = attachRealtime(server, backend, faults);
const clients: RealtimeClient[] = [];
let url: string;

beforeAll(async () => {
  server.listen(0, '127.0.0.1');
  await once(server, 'listening');
  url = `ws://127.0.0.1:${(server.address() as AddressInfo).port}/realtime/v1`;
});
afterAll(async () => {
  await Promise.all(clients.map((client) => client.disconnect()));
  close();
  server.close();
  rmSync(folder, { recursive: true });
});

function connect(options: { vsn?: string; key?: string } = {}): RealtimeClient {
  const client = new RealtimeClient(url, {
    params: { apikey: options.key ?? tokens.publicKey },
    transport: WebSocket as unknown as WebSocketLikeConstructor,
    ...(options.vsn && { vsn: options.vsn }),
  });
  clients.push(client);
  return client;
}

/** The first state that the channel reaches, with its error. */
function subscribe(channel: RealtimeChannel): Promise<[string, string | undefined]> {
  return new Promise((resolve) => channel.subscribe((status, error) => resolve([status, error?.message])));
}

function heard(channel: RealtimeChannel): unknown[] {
  const messages: unknown[] = [];
  channel.on('broadcast', { event: 'note' }, ({ payload }) => messages.push(payload));
  return messages;
}

const settle = () => new Promise((resolve) => setTimeout(resolve, 100));

test('a broadcast reaches everybody on the topic, in both versions of the protocol', async () => {
  const sender = connect().channel('room', { config: { broadcast: { ack: true, self: true } } });
  const older = connect({ vsn: '1.0.0' }).channel('room');
  const elsewhere = connect().channel('room#1');
  const silentSender = connect().channel('room');
  const channels = [sender, older, elsewhere, silentSender];
  const notes = channels.map(heard);
  for (const channel of channels) expect(await subscribe(channel)).toEqual(['SUBSCRIBED', undefined]);

  expect(await sender.send({ type: 'broadcast', event: 'note', payload: { n: 1 } })).toBe('ok');
  await silentSender.send({ type: 'broadcast', event: 'note', payload: { n: 2 } });
  await settle();
  expect(notes).toEqual([[{ n: 1 }, { n: 2 }], [{ n: 1 }, { n: 2 }], [], [{ n: 1 }]]);
});

test('a client without a socket broadcasts by a plain request', async () => {
  const listener = connect().channel('board');
  const notes = heard(listener);
  await subscribe(listener);
  const sender = connect().channel('board');
  jest.spyOn(console, 'warn').mockImplementation();

  expect(await sender.httpSend('note', { n: 1 })).toEqual({ success: true });
  expect(await sender.send({ type: 'broadcast', event: 'note', payload: { n: 2 } })).toBe('ok');
  await sender.httpSend('note', new Uint8Array([7, 8]));
  await settle();
  expect(notes.slice(0, 2)).toEqual([{ n: 1 }, { n: 2 }]);
  expect([...new Uint8Array(notes[2] as ArrayBuffer)]).toEqual([7, 8]);
});

test('people see who is present and who has gone', async () => {
  const [ann, bob] = ['ann', 'bob'].map((key) =>
    connect().channel('desk', { config: { presence: { key } } }),
  );
  const left: string[] = [];
  ann!.on('presence', { event: 'leave' }, ({ key }) => left.push(key));
  bob!.on('presence', { event: 'sync' }, () => {});
  await subscribe(ann!);
  expect(await ann!.track({ at: 'door' })).toBe('ok');
  await subscribe(bob!);
  await bob!.track({ at: 'phone' });
  await ann!.track({ at: 'window' });
  await settle();
  for (const channel of [ann!, bob!]) {
    expect(channel.presenceState()).toMatchObject({ ann: [{ at: 'window' }], bob: [{ at: 'phone' }] });
    expect(channel.presenceState().ann).toHaveLength(1);
  }
  clients.at(-1)!.disconnect();
  await settle();
  expect(Object.keys(ann!.presenceState())).toEqual(['ann']);
  expect(left).toContain('bob');
});

test('wrong and expired tokens are refused, and a channel ends with its token', async () => {
  const user = { sub: 'user-1', role: 'authenticated' };
  const join = async (token: string) => {
    const client = connect();
    await client.setAuth(token);
    const states: string[] = [];
    const channel = client.channel('private-talk');
    const first = await new Promise<string | undefined>((resolve) =>
      channel.subscribe((status, error) => {
        states.push(status);
        resolve(error?.message);
      }),
    );
    return { first, states, client };
  };
  expect((await join(tokens.sign(user, -10))).first).toMatch(/^InvalidJWTToken: Token has expired/);
  expect((await join('made-up')).first).toMatch(/^JwtSignatureError/);

  const shortLived = await join(tokens.sign(user, 2));
  const renewed = await join(tokens.sign(user, 2));
  await renewed.client.setAuth(tokens.sign(user, 60));
  await new Promise((resolve) => setTimeout(resolve, 2200));
  expect([shortLived.states, renewed.states]).toEqual([['SUBSCRIBED', 'CLOSED'], ['SUBSCRIBED']]);
});

test('what is no message, and a socket without a key, harm nobody', async () => {
  const closed = async (address: string, frame?: string | Buffer) => {
    const socket = new WebSocket(address);
    const status = new Promise<number>((resolve) => {
      socket.on('unexpected-response', (_request, response) => resolve(response.statusCode ?? 0));
      socket.on('close', resolve);
      socket.on('error', () => {});
    });
    if (frame !== undefined) socket.on('open', () => socket.send(frame));
    return status;
  };
  const address = `${url}/websocket?apikey=${tokens.publicKey}&vsn=2.0.0`;
  expect(await closed(`${url}/websocket`)).toBe(401);
  expect(await closed(`${url}/elsewhere?apikey=${tokens.publicKey}`)).toBe(404);
  for (const frame of [
    '{',
    '[]',
    'null',
    '{"topic":1}',
    Buffer.from([3]),
    Buffer.from([3, 255, 255, 9, 9, 9, 1, 0]),
  ]) {
    expect(await closed(address, frame)).toBe(1007);
  }
  faults.add({ kind: 'refuse' });
  expect(await closed(address)).toBe(403);
  expect(await subscribe(connect().channel('still-here'))).toEqual(['SUBSCRIBED', undefined]);
});
