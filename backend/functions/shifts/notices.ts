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
    const { rows } = await call.asService((sql) =>
      sql.query<{ taken: boolean }>('select market.take_notice($1) as taken', [JSON.stringify(notice)]),
    );
    if (rows[0]!.taken) await sendNotice(call, notice);
  }
}

export function sendNotice({ backend }: FunctionCall, notice: PreparedNotice): Promise<number> {
  const { recipients, category, title, body, data } = notice;
  return notify(backend, { to: recipients, category, title, body, data });
}
