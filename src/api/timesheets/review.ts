import { messageOf } from '@/lib/text/errorText';
import { isUnanswered, sendAgainIfLost } from '@/services/unsent/lostAnswer';
import { expectNews } from '@/services/data/followRead';
import { changed } from '@/services/data/reads';
import { keptUntilSent } from '@/services/unsent/keptUntilSent';
import { getCurrentAuthUserId, getDataClient, invokeEdgeFunction } from '@/services/supabaseData';

import { notifyTimesheetRejected } from '../notifications/notices';
import { outcomeOf, sendNull, type Outcome } from './outcome';
import type { Timesheet } from './timesheet';

/** An entry on which a decision failed, and why. */
export interface Refusal {
  entryId: string;
  message: string;
}

export interface ReviewEditResult {
  ok: true;
  /** The names of the changed columns. */
  changed: string[];
  noop: boolean;
}

/** The queue hears of decisions by the live connection alone. */
const willChangeQueue = () => expectNews('reviewed hours');

/** The hours that the reviewer saw. Hours that have changed since aren't approved. */
type SeenHours = Pick<Timesheet, 'id' | 'timeStart' | 'timeEnd'>;

export async function approveTimesheet(timesheetId: string, seen?: SeenHours): Promise<void> {
  const times = seen && { seen_start: seen.timeStart || undefined, seen_end: seen.timeEnd };
  await sendAgainIfLost(() =>
    callReview('timesheet-approve', { timesheet_id: timesheetId, ...times }, 'Approve failed'),
  );
}

/** Approves these entries. If one is refused, the others are still approved. Returns the refusals. */
export function approveAllForProvider(
  timesheetIds: readonly string[],
  seen: readonly SeenHours[] = [],
): Promise<Refusal[]> {
  return forEach(timesheetIds, (id) =>
    approveTimesheet(
      id,
      seen.find((entry) => entry.id === id),
    ),
  );
}

export async function rejectTimesheet(timesheetId: string, reason: string): Promise<void> {
  willChangeQueue();
  await sendAgainIfLost(() =>
    getDataClient().rpc('timesheet_reject', { ts_id: timesheetId, reason }).throwOnError(),
  );
}

type Rejected = Pick<Timesheet, 'id' | 'contractor'>;

/** The rejections that providers haven't heard of yet, by the id of the rejected entry. */
export const rejectionNotices = keptUntilSent<{ contractor: string; reason: string }>({
  kind: 'rejection',
  tag: '[Timesheets]',
  async deliver({ contractor, reason }, timesheetId) {
    await notifyTimesheetRejected(contractor, timesheetId, reason).catch((error: unknown) => {
      if (isUnanswered(error)) throw error;
    });
    rejectionNotices.drop(timesheetId);
  },
});

/** Rejects an entry and tells its provider. */
export async function rejectEntry({ id, contractor }: Rejected, reason: string): Promise<void> {
  await rejectTimesheet(id, reason);
  if (!contractor) return;
  rejectionNotices.keep(id, { contractor, reason });
  void rejectionNotices.send(id);
}

export const BULK_REASON = 'Bulk rejection';

/** Rejects these entries. If one is refused, the others are still rejected. Returns the refusals. */
export function rejectAll(entries: readonly Rejected[]): Promise<Refusal[]> {
  const byId = new Map(entries.map((entry) => [entry.id, entry]));
  return forEach([...byId.keys()], (id) => rejectEntry(byId.get(id)!, BULK_REASON));
}

/** Undoes a rejection. Returns the status that the entry has again. */
export async function reinstateTimesheet(timesheetId: string): Promise<string> {
  willChangeQueue();
  const client = getDataClient();
  const actor = await getCurrentAuthUserId();
  const answer = await sendAgainIfLost(() =>
    client
      .rpc('timesheet_reinstate', {
        p_timesheet_id: timesheetId,
        p_actor_bubble_user_id: sendNull<string>(null),
        p_actor_auth_user_id: actor,
        p_reason: sendNull<string>(null),
      })
      .throwOnError(),
  );
  const { restored_status: status } = outcomeOf(answer.data, 'Reinstate failed');
  changed('timesheets', 'entry', timesheetId);
  return typeof status === 'string' ? status : 'Pending';
}

export interface ReviewEdit {
  timesheetId: string;
  /** Only what the reviewer changed. Null takes an end or the notes away. */
  changes: { timeStart?: string; timeEnd?: string | null; notes?: string | null };
  reason?: string | null;
}

export async function editTimesheetByReviewer({
  timesheetId,
  changes: { timeStart, timeEnd, notes },
  reason,
}: ReviewEdit): Promise<ReviewEditResult> {
  const fieldChanges = {
    ...(timeStart !== undefined && { time_start: timeStart }),
    ...(timeEnd !== undefined && { time_end: timeEnd }),
    ...(notes !== undefined && { notes }),
  };
  if (Object.keys(fieldChanges).length === 0) return { ok: true, changed: [], noop: true };
  const body = { timesheet_id: timesheetId, field_changes: fieldChanges, reason: reason ?? null };
  const answer = await callReview('timesheet-review-edit', body, 'Edit failed');
  changed('timesheets');
  return {
    ok: true,
    changed: Array.isArray(answer.changed) ? (answer.changed as string[]) : [],
    noop: answer.noop === true,
  };
}

export interface NewTimesheet {
  /** The provider's `users` row. */
  contractorUserId: string;
  type: 'shift' | 'admin';
  /** "Shift", or the category's label. */
  task: string;
  timeStart: string;
  timeEnd: string | null;
  notes: string | null;
  linkedEvent: string | null;
  category: string | null;
  /** Whether the hours run on, without an end. */
  setInProgress: boolean;
  /** The hosted id of the shift that it covers. */
  sourceShift: string | null;
}

export interface ActingReviewer {
  bubbleUserId: string | null;
  authUserId: string | null;
}

/** Returns the new timesheet's id. */
export async function createTimesheetForUser(input: NewTimesheet, reviewer: ActingReviewer): Promise<string> {
  willChangeQueue();
  const { data } = await getDataClient()
    .rpc('timesheet_create_for_user', {
      p_contractor_user_id: input.contractorUserId,
      p_type: input.type,
      p_task: input.task,
      p_time_start: input.timeStart,
      p_time_end: sendNull(input.timeEnd),
      p_notes: sendNull(input.notes),
      p_linked_event: sendNull(input.linkedEvent),
      p_category: sendNull(input.category),
      p_set_in_progress: input.setInProgress,
      p_actor_bubble_user_id: sendNull(reviewer.bubbleUserId),
      p_actor_auth_user_id: sendNull(reviewer.authUserId),
      p_source_shift: sendNull(input.sourceShift),
    })
    .throwOnError();
  const { id } = outcomeOf(data, 'Failed to create timesheet');
  changed('timesheets');
  return typeof id === 'string' ? id : '';
}

async function callReview(name: string, body: object, fallback: string): Promise<Outcome> {
  willChangeQueue();
  const { data, error } = await invokeEdgeFunction(name, { body });
  if (error) throw error;
  return outcomeOf(data, fallback);
}

async function forEach(ids: readonly string[], act: (id: string) => Promise<void>): Promise<Refusal[]> {
  const outcomes = await Promise.all(
    ids.map((entryId) =>
      act(entryId).then(
        () => [],
        (error: unknown) => [{ entryId, message: messageOf(error) }],
      ),
    ),
  );
  return outcomes.flat();
}
