import type { Backend } from './backend';
import { topicsOf } from './realtime/topics';
import { SERVICE } from './tokens';

export interface Push {
  /** Account ids. `notify` also takes legacy ones. */
  to: string[];
  category: string;
  title: string;
  body: string;
  /** Tells the app what to show, and which screen a tap opens. */
  data?: Record<string, unknown>;
}

/**
 * Pushes to the browser tabs in which these people are signed in, as the push service would. Phones aren't reached from
 * here. Adds nothing to notification centers: `notify` does both. Returns the number of their tabs and phones.
 */
export async function sendPush(backend: Backend, { to, category, title, body, data }: Push): Promise<number> {
  const { rows } = await backend.database.as(SERVICE, (sql) =>
    sql.query<{ token: string }>('select token from phones.of($1) token', [to]),
  );
  for (const { token } of rows) {
    deliver(backend, token, { title, body, data: { type: category, ...data } });
  }
  return rows.length;
}

/** Delivers pushes that the database itself sends, as soon as their transaction is committed. */
export function deliverOwnPushes(backend: Backend): () => void {
  return backend.database.onChanges((changes) => {
    for (const { schema, record } of changes) {
      if (schema !== 'net') continue;
      const { to, title, body, data } = record!.body as Record<string, unknown>;
      deliver(backend, String(to), { title, body, data });
    }
  });
}

function deliver(backend: Backend, token: string, payload: Record<string, unknown>): void {
  topicsOf(backend).broadcast(`realtime:push:${token}`, { type: 'broadcast', event: 'push', payload });
}
