import { openDatabaseAsync } from 'expo-sqlite';

import type { ChatAttachment, ChatMessage, SendOptions } from '../types';

/** Stands in for the phone and the server in the tests of this folder. */
type App = typeof import('./post') &
  typeof import('./withdraw') &
  typeof import('./delivery') &
  typeof import('./deliveries') &
  typeof import('./messages') &
  typeof import('./threads') &
  typeof import('./storage') &
  typeof import('./outbox');

/** A server that stores a message once however often it is sent, as far as it can be reached. */
export const server = {
  messages: [] as (ChatMessage & SendOptions)[],
  reactions: [] as string[],
  requests: 0,
  /** What happens to the next requests: fails with it before, or after they have done their work. */
  answer: null as null | ((what: string) => Promise<void> | void),
  lost: false,
  signedIn: 'maya',
};

export const unreachable = () => {
  throw Object.assign(new Error('No answer'), { code: 'unreachable' });
};
export const refuses = () => {
  throw Object.assign(new Error('Not a member'), { code: '42501' });
};

async function ask<Result>(what: string, work: () => Result): Promise<Result> {
  server.requests++;
  await server.answer?.(what);
  const result = work();
  if (server.lost) unreachable();
  return result;
}

export const service = {
  sendMessage: (senderId: string, threadId: string, text: string, options: SendOptions & { id: string }) =>
    ask(text, () => {
      const stored = server.messages.find(({ id }) => id === options.id);
      if (stored) return stored;
      const createdDate = new Date().toISOString();
      const message = { ...options, senderId, threadId, text, createdDate, attachments: [] };
      server.messages.push(message as unknown as ChatMessage);
      return message;
    }),
  uploadAttachment: (messageId: string, { id, uri, name }: { id: string; uri: string; name: string }) =>
    ask(name, () => {
      const files = server.messages.find((message) => message.id === messageId)!.attachments;
      const attachment = { id, url: uri, fileName: name } as ChatAttachment;
      if (!files.some((file) => file.id === id)) files.push(attachment);
      return attachment;
    }),
  toggleReaction: (_: string, { emoji }: { emoji: string }) => ask(emoji, () => server.reactions.push(emoji)),
};

const files = new Map<string, string>();
export const keptFiles = () => ({
  keep: async (name: string, uri: string) => void files.set(name, `kept ${uri}`),
  find: async (name: string) => files.get(name) ?? null,
  forget: async (name: string) => void files.delete(name),
  forgetAll: async () => files.clear(),
});
export const filesOnPhone = () => [...files.values()];

/** Starts the app anew on the same phone: it remembers only what it has written down. */
export function startApp(): App {
  let app = {} as App;
  jest.isolateModules(() => {
    for (const part of [
      'post',
      'withdraw',
      'delivery',
      'deliveries',
      'messages',
      'threads',
      'storage',
      'outbox',
    ]) {
      // eslint-disable-next-line @typescript-eslint/no-require-imports -- an import would give the running app
      app = { ...app, ...require(`./${part}`) };
    }
  });
  return app;
}

export async function emptyPhone(): Promise<void> {
  globalThis.phoneDatabases = {};
  // The engine takes real time to start, which a test's clock doesn't know.
  await openDatabaseAsync('sentrova-chat.db');
  files.clear();
  Object.assign(server, {
    messages: [],
    reactions: [],
    requests: 0,
    answer: null,
    lost: false,
    signedIn: 'maya',
  });
}
