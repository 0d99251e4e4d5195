import { randomUUID } from 'node:crypto';

import { isRecord } from '../../server/json';
import type { Identity } from '../../server/tokens';
import type { Binding, Subscriber } from './changes';
import type { Message } from './protocol';

type Payload = Record<string, unknown>;

let lastBindingId = 0;

/** One socket's part in a topic: what it has asked for, who asks and how the others see it. */
export class Channel implements Subscriber {
  readonly topic: string;
  readonly joinRef: string | null;
  readonly hearsItself: boolean;
  readonly wantsReceipts: boolean;
  readonly presenceKey: string;
  followsPresence: boolean;
  /** What this channel shows of itself to the others, or null. */
  presence: Payload | null = null;
  bindings: Binding[];
  identity: Identity;
  expiry: ReturnType<typeof setTimeout> | undefined;
  readonly #send: (message: Message) => void;

  constructor(join: Message, identity: Identity, send: (message: Message) => void) {
    const config = recordIn(join.payload, 'config');
    const broadcast = recordIn(config, 'broadcast');
    const presence = recordIn(config, 'presence');
    this.topic = join.topic;
    this.joinRef = join.joinRef;
    this.hearsItself = broadcast.self === true;
    this.wantsReceipts = broadcast.ack === true;
    this.presenceKey = typeof presence.key === 'string' && presence.key ? presence.key : randomUUID();
    this.followsPresence = presence.enabled === true;
    this.bindings = bindingsIn(config.postgres_changes);
    this.identity = identity;
    this.#send = send;
  }

  push(event: string, payload: Payload): void {
    this.#send({ joinRef: this.joinRef, ref: null, topic: this.topic, event, payload });
  }

  /** Reports how one of the service's extensions is doing, such as the feed of changed rows. */
  pushSystem(extension: string, status: 'ok' | 'error', message: string): void {
    const channel = this.topic.replace(/^realtime:/, '');
    this.push('system', { extension, status, message, channel });
  }
}

function recordIn(record: Payload, name: string): Payload {
  const value = record[name];
  return isRecord(value) ? value : {};
}

function bindingsIn(sent: unknown): Binding[] {
  if (!Array.isArray(sent)) return [];
  return sent.filter(isRecord).map(({ event, schema, table, filter, select }) => ({
    id: ++lastBindingId,
    event: String(event ?? '*'),
    schema: String(schema ?? 'public'),
    ...(typeof table === 'string' && { table }),
    ...(typeof filter === 'string' && { filter }),
    ...(Array.isArray(select) && { select: select.map(String) }),
  }));
}
