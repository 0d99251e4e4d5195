import type { Database, Statement } from '@/services/device/database';

/** Reads a value that stays in the store when another user signs in. */
export async function readState(database: Database, key: string): Promise<string | null> {
  const [row] = await database.read<{ value: string }>('SELECT value FROM sync_state WHERE key = ?', key);
  return row?.value ?? null;
}

export const keepState = (key: string, value: string): Statement => [
  'INSERT OR REPLACE INTO sync_state (key, value, updated_at) VALUES (?, ?, ?)',
  ...[key, value, Date.now()],
];
