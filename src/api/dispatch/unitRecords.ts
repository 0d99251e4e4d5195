/*
 * Creates and edits units at the legacy service. Both entry points pass the editor's record
 * through `toSent`, which renames the fields, and then through `send`, which makes the request. A
 * refused response becomes an error, and `changed('units')` is called only once the service has
 * accepted the write.
 */
import { BUBBLE_API_BASE_URL } from '@/services/config';
import { changed } from '@/services/data/reads';
import { legacyFetch } from '@/services/signIn/legacyAccess';

import { callSignTaken } from './boardFailure';

/** What the unit editor saves at the legacy service. */
export interface UnitRecord {
  /** The call sign. */
  identifier: string;
  unitType: string;
  assetType: string;
  status: string;
  post: string;
}

const LIMIT_MS = 30_000;

/**
 * These keys go into the request as they stand, emoji included.
 */
const FIELDS: Record<keyof UnitRecord, string> = {
  identifier: 'UnitID_Searchable',
  status: 'Status',
  post: 'Post',
  unitType: '🚑 Unit Type',
  assetType: '📕 Asset Type',
};

export async function createUnitRecord(eventId: string, record: UnitRecord): Promise<void> {
  await send('POST', '/unit', { ...toSent(record), Event: eventId }, 'Create');
}

/** Sends only the given fields: the unit's crew may have changed its status since the editor was opened. */
export async function updateUnitRecord(unitBubbleId: string, changes: Partial<UnitRecord>): Promise<void> {
  const fields = toSent(changes);
  // Blank values are dropped before this, so `{ status: ' ' }` causes no request.
  if (Object.keys(fields).length === 0) return;
  await send('PATCH', `/unit/${encodeURIComponent(unitBubbleId)}`, fields, 'Update');
}

function toSent(record: Partial<UnitRecord>): Record<string, string | null> {
  const sent: Record<string, string | null> = {};
  for (const [name, value] of Object.entries(record) as [keyof UnitRecord, string][]) {
    const text = value.trim();
    // A post may be cleared, so blank text goes out as null: `{ status: ' ', post: ' ' }` becomes
    // `{ Post: null }`.
    if (text || name === 'post') sent[FIELDS[name]] = text || null;
  }
  return sent;
}

async function send(
  method: string,
  path: string,
  fields: Record<string, string | null>,
  action: string,
): Promise<void> {
  const response = await legacyFetch(BUBBLE_API_BASE_URL.replace(/\/$/, '') + path, {
    method,
    body: JSON.stringify(fields),
    signal: AbortSignal.timeout(LIMIT_MS),
  });
  if (!response.ok) {
    // A conflict is reported as a taken call sign. The sign is empty if the update didn't send
    // one.
    if (response.status === 409) throw callSignTaken(fields[FIELDS.identifier] ?? '');
    throw new Error(`${action} failed (${response.status})`);
  }
  changed('units');
}
