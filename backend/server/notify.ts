import { DEFAULT_MEDIA, NOTICE_CHOICES, type ShiftOutcome } from '@sentrova/api/src/noticeChoices';

import type { FunctionBackend } from './functionBackend';
import { writeLetter } from './outside/letters';
import { sendPush, type Push } from './push';
import { SERVICE } from './tokens';

/**
 * Adds a notice to people's notification centers and pushes it. For decisions about their shifts and bids, people choose how
 * they are notified. `to` may hold legacy ids and hosted ones.
 */
export async function notify(backend: FunctionBackend, notice: Push): Promise<number> {
  const outcome = new Map<unknown, ShiftOutcome>(Object.entries(NOTICE_CHOICES)).get(notice.data?.type);
  if (outcome) return notifyAsChosen(backend, notice, outcome);
  return sendPush(backend, { ...notice, to: await list(backend, notice) });
}

async function list(backend: FunctionBackend, { to, category, title, body, data }: Push): Promise<string[]> {
  const { rows } = await backend.database.as(SERVICE, (sql) =>
    sql.query<{ user_id: string }>(
      'select user_id from add_app_notifications($1, $2, $3, $4, $5) as listed (user_id)',
      [to, category, title, body, JSON.stringify(data ?? {})],
    ),
  );
  return rows.map((row) => row.user_id);
}

interface Reader {
  user_id: string;
  in_app: boolean;
  push: boolean;
  /** Their mail address, if they want to get this notice by mail. */
  email: string | null;
}

async function notifyAsChosen(
  backend: FunctionBackend,
  notice: Push,
  outcome: ShiftOutcome,
): Promise<number> {
  const readers = await backend.database.as(SERVICE, async (sql) => {
    const { rows } = await sql.query<Reader>('select * from market.media_of($1, $2, $3)', [
      notice.to,
      outcome,
      JSON.stringify(DEFAULT_MEDIA[outcome]),
    ]);
    const subject = `${notice.title}: ${notice.body}`;
    for (const { email } of rows) {
      if (email) await writeLetter(sql, { to: email, subject, link: backend.origin });
    }
    return rows;
  });
  const idsOf = (medium: 'in_app' | 'push') =>
    readers.filter((reader) => reader[medium]).map(({ user_id }) => user_id);
  await list(backend, { ...notice, to: idsOf('in_app') });
  return sendPush(backend, { ...notice, to: idsOf('push') });
}
