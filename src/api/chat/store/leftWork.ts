import type { AccountId } from '@/lib/ids';
import type { Database, Statement } from '@/services/device/database';

import { keepState, readState } from './state';
import { waitingFiles } from './waitingFiles';

type Row = Record<string, string | number | null>;

/** A user who hasn't come back after this time no longer uses this phone. */
const GONE_AFTER_MS = 14 * 86_400_000;

const keyOf = (writer: AccountId) => `left_by_${writer}`;

/** Puts a user's unsent work aside while another person uses the phone, who sees none of it. */
export async function putAside(database: Database, writer: AccountId): Promise<Statement[]> {
  const outbox_ops = await database.read<Row>('SELECT * FROM outbox_ops ORDER BY rowid');
  if (outbox_ops.length === 0) return [];
  const messages_local = await database.read<Row>(
    "SELECT * FROM messages_local WHERE local_status <> 'synced' ORDER BY rowid",
  );
  return [keepState(keyOf(writer), JSON.stringify({ outbox_ops, messages_local }))];
}

/** Deletes what users have left unsent long ago, since photos of patients may be among it. */
export async function forgetOthers(database: Database): Promise<void> {
  const before = Date.now() - GONE_AFTER_MS;
  await database.write(["DELETE FROM sync_state WHERE key LIKE 'left_by_%' AND updated_at < ?", before]);
  const old = await waitingFiles.listBefore(before);
  const waiting = await readAllWork(database);
  for (const file of old) if (!waiting.includes(file)) await waitingFiles.forget(file);
}

/** The unsent work of all users, in one text. */
export async function readAllWork(database: Database): Promise<string> {
  const waiting = await database.read<{ work: string }>(
    "SELECT payload AS work FROM outbox_ops UNION ALL SELECT value FROM sync_state WHERE key LIKE 'left_by_%'",
  );
  return waiting.map(({ work }) => work).join('\n');
}

/** Restores a user's unsent work when they are back. */
export async function takeBack(database: Database, writer: AccountId): Promise<Statement[]> {
  const left = await readState(database, keyOf(writer));
  if (!left) return [];
  const rows = Object.entries(JSON.parse(left) as Record<string, Row[]>).flatMap(([table, kept]) =>
    kept.map((row): Statement => {
      const places = Object.keys(row).map(() => '?');
      return [
        `INSERT INTO ${table} (${Object.keys(row).join()}) VALUES (${places.join()})`,
        ...Object.values(row),
      ];
    }),
  );
  return [...rows, ['DELETE FROM sync_state WHERE key = ?', keyOf(writer)]];
}
