import type { Sql } from '../../server/database';
import type { FunctionCall } from '../../server/functions/call';
import { notify } from '../../server/notify';
import type { Push } from '../../server/push';

export interface PreparedNotice extends Omit<Push, 'to'> {
  /** Legacy ids. */
  recipients: string[];
}

/** What the running transaction's changes of shifts have prepared to tell people. */
export async function preparedNotices(sql: Sql): Promise<PreparedNotice[]> {
  const { rows } = await sql.query<{ notices: PreparedNotice[] }>('select market.new_notices() as notices');
  return rows[0]!.notices;
}

/** Sends them, unless that has been done. */
export async function sendPrepared(call: FunctionCall, notices: PreparedNotice[]): Promise<void> {
  for (const notice of notices) {
    const recipients = await stillToTell(call, notice);
    if (recipients.length > 0) await sendNotice(call, { ...notice, recipients });
  }
}

/** Whom a notice still has to reach: what was prepared is sent once, by a phone or by the server. */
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
