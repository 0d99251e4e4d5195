import type { WebSocket } from 'ws';

import { isRecord } from '../../server/json';
import type { Identity } from '../../server/tokens';
import type { Tokens } from '../tokens';
import type { ChangeFeed } from './changes';
import { Channel } from './channel';
import { decode, encode, type Message, type Version } from './protocol';
import type { Topics } from './topics';

const MALFORMED = 1007;
const FAILED = 1011;
const MAX_TIMER = 2 ** 31 - 1;

export interface Connected {
  socket: WebSocket;
  version: Version;
  /** The project's key that the socket was opened with: it speaks for channels that bring no token. */
  key: string;
  tokens: Tokens;
  topics: Topics;
  feed: ChangeFeed;
}

/** Answers one socket's messages for as long as it is open. */
export function serveConnection({ socket, version, key, tokens, topics, feed }: Connected): void {
  const channels = new Map<string, Channel>();

  socket.on('message', (frame: Buffer, isBinary) => {
    const message = decode(frame, isBinary, version);
    if (!message) return socket.close(MALFORMED, 'Malformed message');
    try {
      receive(message);
    } catch (error) {
      console.error('A realtime message could not be answered', error);
      socket.close(FAILED, 'Internal server error');
    }
  });
  socket.on('close', () => channels.forEach((channel) => topics.leave(channel)));
  socket.on('error', () => socket.terminate());

  function send(message: Message): void {
    const frame = socket.readyState === socket.OPEN ? encode(message, version) : null;
    if (frame !== null) socket.send(frame);
  }

  function reply(to: Message, status: 'ok' | 'error', response: Record<string, unknown> = {}): void {
    send({ ...to, event: 'phx_reply', payload: { status, response } });
  }

  function join(message: Message): void {
    const { access_token: token, config } = message.payload;
    const identity = tokens.read(typeof token === 'string' ? token : key);
    if (typeof identity === 'string') return reply(message, 'error', { reason: REFUSALS[identity] });
    if (!message.topic.startsWith('realtime:') || message.topic === 'realtime:') {
      return reply(message, 'error', { reason: 'unmatched topic' });
    }
    if (isRecord(config) && config.private === true) {
      return reply(message, 'error', {
        reason: 'Unauthorized: You do not have permissions to read from this topic',
      });
    }

    const former = channels.get(message.topic);
    if (former) close(former);
    const channel = new Channel(message, identity, send);
    channels.set(channel.topic, channel);
    topics.channels.add(channel);
    expireWith(identity, channel);

    reply(message, 'ok', { postgres_changes: channel.bindings });
    if (channel.followsPresence) channel.push('presence_state', topics.presenceOn(channel.topic));
    if (channel.bindings.length > 0) void confirmBindings(channel);
  }

  async function confirmBindings(channel: Channel): Promise<void> {
    const fault = await feed.check(channel.bindings, channel.identity);
    if (fault === null) return channel.pushSystem('postgres_changes', 'ok', 'Subscribed to PostgreSQL');
    channel.bindings = [];
    const message = `Unable to subscribe to changes with given parameters: ${fault}`;
    channel.pushSystem('postgres_changes', 'error', message);
  }

  function receive(message: Message): void {
    if (message.topic === 'phoenix') return reply(message, 'ok');
    if (message.event === 'phx_join') return join(message);
    const channel = channels.get(message.topic);
    if (!channel) return reply(message, 'error', { reason: 'unmatched topic' });

    const { payload } = message;
    switch (message.event) {
      case 'phx_leave':
        leave(channel);
        return reply(message, 'ok');
      case 'access_token':
        return renew(channel, payload.access_token);
      case 'broadcast':
        topics.broadcast(channel.topic, payload, channel);
        return channel.wantsReceipts ? reply(message, 'ok') : undefined;
      case 'presence':
        return showPresence(message, channel);
      default:
        return reply(message, 'error', { reason: `unknown event ${message.event}` });
    }
  }

  function showPresence(message: Message, channel: Channel): void {
    const { event, payload } = message.payload;
    if (event !== 'track' && event !== 'untrack')
      return reply(message, 'error', { reason: 'unknown presence event' });
    topics.show(channel, event === 'track' ? (isRecord(payload) ? payload : {}) : null);
    reply(message, 'ok');
  }

  function renew(channel: Channel, token: unknown): void {
    if (typeof token !== 'string') return;
    const identity = tokens.read(token);
    if (typeof identity === 'string') return end(channel, REFUSALS[identity]);
    channel.identity = identity;
    expireWith(identity, channel);
  }

  function expireWith({ claims }: Identity, channel: Channel): void {
    clearTimeout(channel.expiry);
    const left = Number(claims.exp) * 1000 - Date.now();
    if (left < MAX_TIMER) channel.expiry = setTimeout(() => end(channel, REFUSALS.expired), left);
  }

  function end(channel: Channel, reason: string): void {
    channel.pushSystem('system', 'error', reason);
    close(channel);
  }

  function close(channel: Channel): void {
    leave(channel);
    channel.push('phx_close', {});
  }

  function leave(channel: Channel): void {
    channels.delete(channel.topic);
    topics.leave(channel);
  }
}

const REFUSALS = {
  expired: 'InvalidJWTToken: Token has expired',
  invalid: 'JwtSignatureError: Failed to validate JWT signature',
};
