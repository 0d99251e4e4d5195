import storage from '@react-native-async-storage/async-storage/jest/async-storage-mock';
import { openDatabaseAsync } from 'expo-sqlite';

import type { ChatAttachment, ChatMessage, PendingAttachment, SendOptions } from '../types';

/** Stands in for the phone and the server in the tests of this folder. */

type App = typeof import('./post') &
  typeof import('./held') &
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
  /**
   * `answer` decides what happens to the next requests before they do their work. If `lost` is set, they do it, but their
   * answer gets lost.
   */
  answer: null as null | ((what: string) => Promise<void> | void),
  lost: false,
  signedIn: 'maya',
};

/** The address of a file that ended with the page on which it was picked. */
export const LOST = 'blob:lost';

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
  findMessage: async (messageId: string) => server.messages.find(({ id }) => id === messageId) ?? null,
  deleteMessage: (messageId: string) =>
    ask('delete', () => {
      server.messages = server.messages.filter(({ id }) => id !== messageId);
    }),
  isReadable: async (uri: string) => uri !== LOST,
  uploadAttachment: (messageId: string, { id, uri, name }: { id: string; uri: string; name: string }) =>
    ask(name, () => {
      if (uri === LOST) throw Object.assign(new Error('No such file'), { code: '410' });
      const files = server.messages.find((message) => message.id === messageId)!.attachments;
      const attachment = { id, url: uri, fileName: name } as ChatAttachment;
      if (!files.some((file) => file.id === id)) files.push(attachment);
      return attachment;
    }),
  toggleReaction: (_: string, { emoji }: { emoji: string }) => ask(emoji, () => server.reactions.push(emoji)),
};

const files = new Map<string, { uri: string; keptAt: number }>();
/** Without room, the phone can't copy a draft's files for its message. */
export const phone = { hasRoom: true };
export const keptFiles = (shelf: string) => ({
  async keep(name: string, uri: string) {
    if (uri === LOST || (shelf === 'chat' && !phone.hasRoom)) throw new Error('Not copied');
    files.set(`${shelf} ${name}`, { uri: `kept ${uri}`, keptAt: Date.now() });
  },
  find: async (name: string) => files.get(`${shelf} ${name}`)?.uri ?? null,
  forget: async (name: string) => void files.delete(`${shelf} ${name}`),
  listBefore: async (moment: number) =>
    [...files]
      .filter(([name, { keptAt }]) => name.startsWith(shelf) && keptAt < moment)
      .map(([name]) => name.slice(shelf.length + 1)),
});
export const filesOnPhone = () => [...files.values()].map(({ uri }) => uri);

/** Starts the app anew on the same phone: it remembers only what it has written down. */
export function startApp(): App {
  let app = {} as App;
  jest.doMock('../messages', () => service);
  jest.doMock('../attachments', () => service);
  jest.doMock('../reactions', () => service);
  jest.doMock('@react-native-async-storage/async-storage', () => ({ __esModule: true, default: storage }));
  jest.doMock('@/services/device/keptFiles', () => ({ keptFiles }));
  jest.doMock('@/services/supabaseData', () => ({ getOwnAuthUserId: async () => server.signedIn }));
  jest.isolateModules(() => {
    for (const part of [
      'post',
      'held',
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
  phone.hasRoom = true;
  await storage.clear();
  Object.assign(server, {
    messages: [],
    reactions: [],
    requests: 0,
    answer: null,
    lost: false,
    signedIn: 'maya',
  });
}

export const MAYA = { id: 'maya', firstName: 'Maya' };
export const MINUTE = 60_000;
export const HOUR = 60 * MINUTE;
export const photo: PendingAttachment = {
  id: 'photo',
  uri: 'file:photo',
  name: 'photo.jpg',
  mimeType: 'image/jpeg',
};

/** Lets time pass, and everything finish that it sets off. */
export async function pass(ms = 0): Promise<void> {
  for (let left = ms; left >= 0; left -= 1000) {
    await jest.advanceTimersByTimeAsync(Math.min(left, 1000));
    for (let turn = 0; turn < 20; turn++) await new Promise(setImmediate);
  }
}

export const texts = () =>
  server.messages.map(({ text, attachments }) => [text, ...attachments.map(({ url }) => url)]);

export async function shown({ getCachedMessages }: ReturnType<typeof startApp>, threadId = 'team') {
  const messages = await getCachedMessages(threadId);
  return messages.reverse().map(({ text, localDeliveryStatus }) => `${text}: ${localDeliveryStatus}`);
}
