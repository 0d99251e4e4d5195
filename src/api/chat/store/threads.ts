import type { ChatThread } from '../types';

import { openStore } from './storage';

/** Takes the whole list: a thread that isn't in it any more is forgotten. */
export async function cacheThreads(threads: ChatThread[]): Promise<void> {
  const store = await openStore();
  await store?.write(
    ['DELETE FROM threads_local'],
    [
      `INSERT INTO threads_local (id, payload, updated_at)
       SELECT value ->> 'id', value, ? FROM json_each(?)`,
      Date.now(),
      JSON.stringify(threads),
    ],
  );
}

/** The kept threads, in the order in which they were listed. */
export async function getCachedThreads(): Promise<ChatThread[]> {
  const store = await openStore();
  const rows = await store?.read<{ payload: string }>(
    'SELECT payload FROM threads_local ORDER BY updated_at DESC, rowid',
  );
  return (rows ?? []).map(({ payload }) => JSON.parse(payload) as ChatThread);
}
