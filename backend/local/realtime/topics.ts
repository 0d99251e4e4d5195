import { randomUUID } from 'node:crypto';

import type { Backend } from '../backend';
import type { Channel } from './channel';

type Payload = Record<string, unknown>;

/** Who takes part in which topic. Channels with the same topic hear each other, whichever socket they are on. */
export class Topics {
  readonly channels = new Set<Channel>();

  broadcast(topic: string, payload: Payload, from?: Channel): void {
    for (const channel of this.#on(topic)) {
      if (channel !== from || channel.hearsItself) channel.push('broadcast', payload);
    }
  }

  /**
   * Changes what a channel shows of itself, and tells all channels on its topic that follow presence. `null` takes it away.
   */
  show(channel: Channel, presence: Payload | null): void {
    const leaves = stateOf([channel]);
    channel.presence = presence && { ...presence, phx_ref: randomUUID() };
    const joins = stateOf([channel]);
    // The old and the new presence are sent apart, as clients that get both at once keep the old one too.
    const differences = [
      { joins: {}, leaves },
      { joins, leaves: {} },
    ].filter((difference) => Object.keys({ ...difference.joins, ...difference.leaves }).length > 0);
    for (const other of this.#on(channel.topic).filter(({ followsPresence }) => followsPresence)) {
      for (const difference of differences) other.push('presence_diff', difference);
    }
  }

  presenceOn(topic: string): Payload {
    return stateOf(this.#on(topic));
  }

  leave(channel: Channel): void {
    clearTimeout(channel.expiry);
    this.channels.delete(channel);
    this.show(channel, null);
  }

  #on(topic: string): Channel[] {
    return [...this.channels].filter((channel) => channel.topic === topic);
  }
}

function stateOf(channels: Channel[]): Record<string, { metas: Payload[] }> {
  const state = new Map<string, { metas: Payload[] }>();
  for (const { presenceKey, presence } of channels) {
    if (presence) state.set(presenceKey, { metas: [...(state.get(presenceKey)?.metas ?? []), presence] });
  }
  return Object.fromEntries(state);
}

const topicsByBackend = new WeakMap<Backend, Topics>();

/** The topics of a back end, which its sockets and its web requests share. */
export function topicsOf(backend: Backend): Topics {
  const topics = topicsByBackend.get(backend) ?? new Topics();
  topicsByBackend.set(backend, topics);
  return topics;
}
