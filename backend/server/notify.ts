import type { Backend } from './backend';
import { sendPush, type Push } from './push';
import { SERVICE } from './tokens';

/** Lists a notice in these people's notification centres and pushes it. They may be named by either of their ids. */
export async function notify(backend: Backend, notice: Push): Promise<number> {
  const { to, category, title, body, data } = notice;
  const { rows } = await backend.database.as(SERVICE, (sql) =>
    sql.query<{ user_id: string }>(
      'select user_id from add_app_notifications($1, $2, $3, $4, $5) as listed (user_id)',
      [to, category, title, body, JSON.stringify(data ?? {})],
    ),
  );
  return sendPush(backend, { ...notice, to: rows.map((row) => row.user_id) });
}
