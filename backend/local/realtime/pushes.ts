import type { Backend } from '../backend';
import { topicsOf } from './topics';

/**
 * Delivers the pushes that the database sends, as soon as their transaction is committed, to the browser tabs in which these
 * people are signed in. Phones aren't reached from here.
 */
export function deliverPushes(backend: Backend): () => void {
  return backend.database.onChanges((changes) => {
    for (const { schema, record } of changes) {
      if (schema !== 'net') continue;
      const { to, title, body, data } = record!.body as Record<string, unknown>;
      topicsOf(backend).broadcast(`realtime:push:${String(to)}`, {
        type: 'broadcast',
        event: 'push',
        payload: { title, body, data },
      });
    }
  });
}
