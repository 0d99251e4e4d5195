import { backend } from './backend';

// Shifts for tests of the marketplace and of scheduling, at an event named "Autumn Fair".

const service = backend.serviceClient();

type NewShift = {
  bubble_id: string;
  /** The shift begins in this many hours, and lasts eight. */ at?: number;
} & Record<string, unknown>;

/** Replaces all shifts by these, open ones for an EMT unless told otherwise. Returns their row ids by legacy id. */
export async function setShifts(...shifts: NewShift[]): Promise<Record<string, string>> {
  for (const table of ['shifts', 'shift_interest', 'availability_blocks', 'activity_events']) {
    await service.from(table).delete().not('id', 'is', null).throwOnError();
  }
  await service
    .from('events')
    .upsert({ bubble_id: 'fair', event_name: 'Autumn Fair' }, { onConflict: 'bubble_id' });
  // All start times are counted from the same moment, so that identical openings begin at exactly the same time.
  const now = Date.now();
  const inHours = (hours: number) => new Date(now + hours * 3_600_000).toISOString();
  const rows = shifts.map(({ at = 24, ...fields }) => ({
    event: 'fair',
    type: 'EMT',
    status: fields.provider ? 'Assigned' : 'Open',
    shift_start_date: inHours(at),
    shift_end_date: inHours(at + 8),
    ...fields,
  }));
  const ids: Record<string, string> = {};
  for (const row of rows) {
    const { data } = await service.from('shifts').insert(row).select('id').single().throwOnError();
    ids[row.bubble_id] = data.id as string;
  }
  return ids;
}

export async function changeShift(bubbleId: string, fields: Record<string, unknown>): Promise<void> {
  await service.from('shifts').update(fields).eq('bubble_id', bubbleId).throwOnError();
}

export async function readShift(bubbleId: string) {
  return (await service.from('shifts').select().eq('bubble_id', bubbleId).single().throwOnError()).data;
}

/** What the shift's history tells, the oldest first. */
export async function historyOf(bubbleId: string): Promise<string[]> {
  const events = service.from('activity_events').select('action').eq('entity_id', bubbleId);
  const { data } = await events.order('occurred_at').throwOnError();
  return data.map(({ action }) => action as string);
}
