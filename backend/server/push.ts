import type { Backend } from './backend';
import { topicsOf } from './realtime/topics';
import { SERVICE } from './tokens';

export interface Push {
  /** Hosted auth user ids. */
  to: string[];
  category: string;
  title: string;
  body: string;
  /** What the app opens and shows by it. */
  data?: Record<string, unknown>;
}

/**
 * Does what the push service would, for the browser tabs on which these people are signed in; no phone is reached from
 * here. It only sends: to have it listed as well, write to `app_notifications`. Returns how many tabs it went to.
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

/** Takes to the push service's part what the database sends there by itself, as soon as its change is committed. */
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
