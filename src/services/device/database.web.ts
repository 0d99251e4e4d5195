import { messageOf } from '@/lib/text/errorText';
import { randomUuid } from '@/lib/randomUuid';

import { openDatabaseFile, type Database, type Statement } from './databaseFile';

export type { Database, Statement };

type Request = { read: Statement } | { write: Statement[] };
type Message =
  | { kind: 'request'; id: string; request: Request }
  | { kind: 'answer'; id: string; result?: unknown; error?: string }
  | { kind: 'open' };

const ANSWERED_WITHIN_MS = 5_000;

/** Only one tab can open the database's file. It answers for the other tabs, and when it closes, another takes over. */
export async function openDatabase(name: string, schema: string): Promise<Database> {
  const tabs = new BroadcastChannel(name);
  const asked = new Map<
    string,
    { request: Request; settle: (answer: Extract<Message, { kind: 'answer' }>) => void }
  >();
  let file: Promise<Database> | null = null;

  async function answer(id: string, request: Request): Promise<Extract<Message, { kind: 'answer' }>> {
    try {
      const database = await file!;
      const result = await ('read' in request
        ? database.read(...request.read)
        : database.write(...request.write));
      return { kind: 'answer', id, result };
    } catch (error) {
      return { kind: 'answer', id, error: messageOf(error) };
    }
  }

  function send(id: string, request: Request): void {
    if (file) void answer(id, request).then((own) => asked.get(id)?.settle(own));
    else tabs.postMessage({ kind: 'request', id, request } satisfies Message);
  }

  function ask<Result>(request: Request): Promise<Result> {
    const id = randomUuid();
    return new Promise<Result>((resolve, reject) => {
      // The tab that has the file may have been put to sleep. If it is this one, the answer always comes, if slowly.
      const limit = setTimeout(() => {
        if (!file) asked.get(id)?.settle({ kind: 'answer', id, error: 'The database does not answer' });
      }, ANSWERED_WITHIN_MS);
      asked.set(id, {
        request,
        settle({ result, error }) {
          clearTimeout(limit);
          asked.delete(id);
          if (error === undefined) resolve(result as Result);
          else reject(new Error(error));
        },
      });
      send(id, request);
    });
  }

  tabs.onmessage = async ({ data }: MessageEvent<Message>) => {
    if (data.kind === 'answer') asked.get(data.id)?.settle(data);
    // Another tab has taken over the file. The one before may have closed without an answer, so open requests are sent
    // again.
    else if (data.kind === 'open') asked.forEach(({ request }, id) => send(id, request));
    else if (file) tabs.postMessage(await answer(data.id, data.request));
  };

  void navigator.locks.request(name, async () => {
    file = openDatabaseFile(name, schema);
    asked.forEach(({ request }, id) => send(id, request));
    tabs.postMessage({ kind: 'open' } satisfies Message);
    // Holds the file for as long as the tab is open.
    await new Promise(() => {});
  });

  await ask({ read: ['SELECT 1'] });
  return {
    read: (...read) => ask({ read }),
    write: (...write) => ask({ write }),
  };
}
