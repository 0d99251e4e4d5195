import type { FunctionBackend } from './functionBackend';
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

/** The channels that the app makes on a phone, where pushes of these categories have one of their own. */
const CHANNELS: Partial<Record<string, string>> = {
  chat: 'chat',
  dispatch: 'dispatch',
  opportunity: 'shifts',
  ops_task: 'ops',
  shift: 'shifts',
  sms: 'sms',
};

/**
 * Rings these people's phones, and the browser tabs in which they are signed in. Adds nothing to notification centers:
 * `notify` does both. Returns the number of their tabs and phones.
 */
export async function sendPush(
  backend: FunctionBackend,
  { to, category, title, body, data }: Push,
): Promise<number> {
  const payload = JSON.stringify({ type: category, ...data });
  return backend.database.as(SERVICE, async (sql) => {
    const { rows } = await sql.query('select phones.of($1)', [to]);
    await sql.query('select phones.ring($1, $2, $3, $4, $5)', [
      to,
      CHANNELS[category] ?? 'general',
      title,
      body,
      payload,
    ]);
    return rows.length;
  });
}
