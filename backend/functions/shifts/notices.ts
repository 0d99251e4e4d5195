import type { Sql } from '../../server/functionBackend';
import type { FunctionCall } from '../../server/functions/call';
import { notify } from '../../server/notify';
import type { Push } from '../../server/push';

export interface PreparedNotice extends Omit<Push, 'to'> {
  /** Legacy ids of the people who get the notice. */
  recipients: string[];
}

/** The notices to send for what this transaction has changed. */
export async function preparedNotices(sql: Sql): Promise<PreparedNotice[]> {
  const { rows } = await sql.query<{ notices: PreparedNotice[] }>('select market.new_notices() as notices');
  return rows[0]!.notices;
}

/** One notice after the other would take longer than the app waits for the answer: each asks the database many times. */
const SENT_AT_ONCE = 8;

/** Sends these notices to everybody who hasn't got them yet. */
export async function sendPrepared(call: FunctionCall, notices: PreparedNotice[]): Promise<void> {
  const waiting = notices.values();
  await Promise.all(
    Array.from({ length: SENT_AT_ONCE }, async () => {
      for (const notice of waiting) {
        const recipients = await stillToTell(call, notice);
        if (recipients.length > 0) await sendNotice(call, { ...notice, recipients });
      }
    }),
  );
}

/** Takes the notice over for sending: returns who still has to get it, and marks it as sent. */
export async function stillToTell({ asService }: FunctionCall, notice: object): Promise<string[]> {
  const { rows } = await asService((sql) =>
    sql.query<{ recipients: string[] }>('select market.take_notice($1) as recipients', [
      JSON.stringify(notice),
    ]),
  );
  return rows[0]!.recipients;
}

export function sendNotice({ backend }: FunctionCall, notice: PreparedNotice): Promise<number> {
  const { recipients, category, title, body, data } = notice;
  return notify(backend, { to: recipients, category, title, body, data });
}
