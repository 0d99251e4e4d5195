import type { Database, Json } from '@sentrova/api';

import type { LegacyUserId } from '@/lib/ids';
import { removeAgainIfLost } from '@/services/unsent/lostAnswer';
import { changed } from '@/services/data/reads';
import { ChangedMeanwhile } from '@/services/unsent/writeUnlessChanged';
import { serverNow } from '@/services/serverClock';
import { getDataClient } from '@/services/supabaseData';
import { needsLegacyRoad } from '@/api/marketplace/legacyRoad';

import { addToLegacyEvent, legacyTime, writeLegacyRecord } from '../legacyRecords';
import { sendAppNotifications } from '../requests/notices';

/** What can be changed of a shift. An absent field stays as it is, null empties it. */
export interface ShiftUpdateInput {
  shiftType?: string;
  startDate?: string;
  endDate?: string;
  providerId?: LegacyUserId | null;
  status?: string;
  notes?: string | null;
  /** Abbreviations of states. Without any, staff of all states see the shift. */
  stateVisibility?: string[] | null;
  assignedFacility?: string | null;
  assignedUnit?: string | null;
  techBagRequired?: boolean;
  requiresWrapUp?: boolean;
}

export interface ShiftCreateInput extends Omit<ShiftUpdateInput, 'status'> {
  eventId: string;
  shiftType: string;
  startDate: string;
  endDate: string;
}

const COLUMNS = {
  shiftType: 'type',
  startDate: 'shift_start_date',
  endDate: 'shift_end_date',
  providerId: 'provider',
  status: 'status',
  notes: 'shift_notes',
  stateVisibility: 'state_visibility',
  assignedFacility: 'assigned_facility',
  assignedUnit: 'assigned_unit',
  techBagRequired: 'tech_bag_required',
  requiresWrapUp: 'requires_wrap_up',
} as const satisfies Record<keyof ShiftUpdateInput, keyof Database['public']['Tables']['shifts']['Row']>;

type Field = keyof ShiftUpdateInput;

const ALREADY_THERE = '23505';
const OVERLAP = '23P01';

/** The provider works somewhere else at that time. Nothing was changed. */
export class ProviderBusy extends Error {
  constructor() {
    super(
      'This provider is already assigned to another shift during this time window. Check their schedule and remove the conflicting assignment first.',
    );
  }
}

/** Somebody else has changed these fields since the user read them. Nothing was changed. */
export class ShiftChangedMeanwhile extends ChangedMeanwhile {
  constructor(readonly fields: Field[]) {
    super('Somebody else has since changed this shift.');
  }
}

/**
 * Adds a draft and returns its id. With a hosted session, a shift with the same `id` (`newLocalId('shift')`) stays as it is.
 */
export async function createShift(id: string, input: ShiftCreateInput): Promise<string> {
  const states = input.stateVisibility?.length ? input.stateVisibility : null;
  if (needsLegacyRoad()) {
    const legacyId = await writeLegacyRecord('shift', {
      ...legacyFields({ ...input, status: 'Unpublished', stateVisibility: states ?? undefined }),
      Event: input.eventId,
    });
    await addToLegacyEvent(input.eventId, [legacyId], input.providerId ? [input.providerId] : []);
    changed('marketplace');
    return legacyId;
  }
  const now = serverNow();
  const { error } = await getDataClient()
    .from('shifts')
    .insert({
      bubble_id: id,
      event: input.eventId,
      type: input.shiftType,
      shift_start_date: input.startDate,
      shift_end_date: input.endDate,
      provider: input.providerId || null,
      status: 'Unpublished',
      shift_notes: input.notes || null,
      state_visibility: states,
      assigned_facility: input.assignedFacility || null,
      assigned_unit: input.assignedUnit || null,
      tech_bag_required: input.techBagRequired ?? false,
      requires_wrap_up: input.requiresWrapUp ?? false,
      created_date: now,
      modified_date: now,
      mode: 'supabase',
      tab: 'scheduling',
      sync_source: 'local',
    });
  if (error && error.code !== ALREADY_THERE) throw error.code === OVERLAP ? new ProviderBusy() : error;
  changed('marketplace');
  return id;
}

/**
 * Changes only the given fields, and tells the people concerned. Fails with `ShiftChangedMeanwhile` if somebody else has
 * changed one of these fields since the form read them as `before`: ask the user, then call this again without `before`.
 * Also fails if the provider or the start are no longer those that the user has `decidedFor`. The legacy back end takes the
 * changes without these checks.
 */
export async function updateShift(
  shiftBubbleId: string,
  changes: ShiftUpdateInput,
  before: ShiftUpdateInput = {},
  decidedFor: ShiftUpdateInput = {},
): Promise<void> {
  if (needsLegacyRoad()) {
    await writeLegacyRecord('shift', legacyFields(changes), shiftBubbleId);
  } else {
    const fields = fieldsOf(changes);
    const stored = await findShift(shiftBubbleId);
    mustStillBe(stored, decidedFor);
    const lost = fields.filter((field) => {
      const now = comparable(field, stored[COLUMNS[field]]);
      return (
        field in before &&
        now !== comparable(field, before[field]) &&
        now !== comparable(field, changes[field])
      );
    });
    if (lost.length > 0) throw new ShiftChangedMeanwhile(lost);
    const { data, error } = await getDataClient()
      .rpc('rpc_shift_update_with_audit', {
        p_id: stored.id,
        p_changes: Object.fromEntries(fields.map((field) => [COLUMNS[field], changes[field] as Json])),
        p_client: 'mobile-admin',
      })
      .setHeader('if-match', `"${stored.modified_date}"`);
    if (error) throw error.code === OVERLAP ? new ProviderBusy() : error;
    // Somebody has just changed the shift, perhaps in another field: compare again.
    if ((data as unknown as AuditedAnswer).error?.code === 'changed') {
      return updateShift(shiftBubbleId, changes, before, decidedFor);
    }
    await finish(data, 'Shift update blocked — check scheduling permissions.');
  }
  changed('marketplace');
}

/**
 * Removes a shift that nobody has worked, and tells its provider. If `before` is given, a shift stays that has got another
 * provider or start since.
 */
export async function deleteShift(shiftBubbleId: string, before: ShiftUpdateInput = {}): Promise<void> {
  try {
    await deleteOne(shiftBubbleId, before);
  } finally {
    changed('marketplace');
  }
}

/** Deletes shifts that still have the provider and start that were read. False if a deletion failed. */
export async function deleteShifts(
  shifts: readonly (ShiftUpdateInput & { shiftId: string })[],
): Promise<boolean> {
  let areAllGone = true;
  for (const shift of shifts) {
    await deleteOne(shift.shiftId, shift).catch((failure: unknown) => {
      console.warn('[deleteShifts] failed to delete', shift.shiftId, failure);
      areAllGone = false;
    });
  }
  changed('marketplace');
  return areAllGone;
}

async function deleteOne(shiftBubbleId: string, before: ShiftUpdateInput): Promise<void> {
  const stored = await findShift(shiftBubbleId);
  mustStillBe(stored, before);
  const answer = await removeAgainIfLost(
    () =>
      getDataClient()
        .rpc('rpc_shift_delete_with_audit', { p_id: stored.id, p_client: 'mobile-admin' })
        .setHeader('if-match', `"${stored.modified_date}"`)
        .throwOnError(),
    async () => (await readShift(shiftBubbleId)) !== null,
  );
  const data = answer ? answer.data : { ok: true };
  // Somebody has just changed the shift, perhaps in something that doesn't matter here: compare again.
  if ((data as unknown as AuditedAnswer).error?.code === 'changed') {
    return deleteOne(shiftBubbleId, before);
  }
  await finish(data, 'Delete blocked — check scheduling permissions.');
}

/** Fails if the shift has another provider or start than the user had in mind. */
function mustStillBe(stored: Awaited<ReturnType<typeof findShift>>, before: ShiftUpdateInput): void {
  const lost = (['providerId', 'startDate'] as const).filter(
    (field) =>
      field in before && comparable(field, stored[COLUMNS[field]]) !== comparable(field, before[field]),
  );
  if (lost.length > 0) throw new ShiftChangedMeanwhile(lost);
}

/** Undefined counts as absent. */
function fieldsOf(changes: ShiftUpdateInput): Field[] {
  return (Object.keys(COLUMNS) as Field[]).filter((field) => changes[field] !== undefined);
}

async function findShift(shiftBubbleId: string) {
  const shift = await readShift(shiftBubbleId);
  if (!shift) throw new Error('Shift not found.');
  return shift;
}

async function readShift(shiftBubbleId: string) {
  const { data } = await getDataClient()
    .from('shifts')
    .select(
      `id, modified_date, type, shift_start_date, shift_end_date, provider, status, shift_notes, state_visibility, assigned_facility,
      assigned_unit, tech_bag_required, requires_wrap_up`,
    )
    .eq('bubble_id', shiftBubbleId)
    .maybeSingle()
    .throwOnError();
  return data;
}

/** A text that is the same for values with the same meaning, such as an empty text and null. */
function comparable(field: Field, value: unknown): string {
  if (field === 'startDate' || field === 'endDate') return String(Date.parse(String(value)));
  return JSON.stringify(Array.isArray(value) ? [...value].sort() : value || null).replace('[]', 'null');
}

interface AuditedAnswer {
  ok: boolean;
  error?: { code?: string; message?: string };
  notifications?: Record<string, unknown>[];
  trace_id?: string;
  event_id?: string;
}

async function finish(answer: unknown, refusal: string): Promise<void> {
  const { ok, error, notifications = [], trace_id, event_id } = answer as AuditedAnswer;
  if (!ok) throw new Error(error?.message || refusal);
  await sendAppNotifications(notifications.map((body) => ({ ...body, trace_id, parent_event_id: event_id })));
}

/** The legacy back end takes an empty text for none. */
function legacyFields(input: ShiftUpdateInput): Record<string, unknown> {
  const emptied = (value: string | null | undefined) => (value === null ? '' : value);
  return {
    Type: input.shiftType,
    'Shift StartDate': legacyTime(input.startDate),
    'Shift EndDate': legacyTime(input.endDate),
    Provider: emptied(input.providerId),
    Status: input.status,
    Notes: emptied(input.notes),
    State_Visibility: input.stateVisibility === null ? [] : input.stateVisibility,
    'Assigned Facility': emptied(input.assignedFacility),
    'Assigned Unit': emptied(input.assignedUnit),
  };
}
