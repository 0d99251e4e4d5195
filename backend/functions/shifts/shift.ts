import { NOT_ON } from '@sentrova/api/src/shiftRules';

import type { Sql } from '../../server/functionBackend';
import { answerPerson, refuse, type Person } from '../../server/functions/answerPerson';
import { FunctionFailure, textIn, type FunctionCall } from '../../server/functions/call';

export const MINUTE_MS = 60_000;

export interface ShiftRow {
  id: string;
  bubble_id: string;
  provider: string | null;
  status: string;
  shift_start_date: Date | null;
  shift_end_date: Date | null;
  confirmation: Date | null;
  enroute: Date | null;
  clock_in: Date | null;
  clock_out: Date | null;
  last_nudged_at: Date | null;
}

interface ShiftRequest {
  sql: Sql;
  person: Person;
  shift: ShiftRow;
  isOwn: boolean;
}

/** Works on the shift that the call names. Only its provider and people who correct attendance may do so. */
export function actOnShift(
  call: FunctionCall,
  act: (request: ShiftRequest) => Promise<Record<string, unknown>>,
): Promise<Record<string, unknown>> {
  return answerPerson(call, async (sql, person) => {
    const shift = await lockShift(sql, textIn(call.body, 'shift_id'));
    const isOwn = isProviderOf(shift, person);
    if (!isOwn && !correctsAttendance(person)) refuse('not_your_shift', 'This is not your shift.', {}, 403);
    return act({ sql, person, shift, isOwn });
  });
}

/** Works on the caller's own shift, for what nobody else can do in their place. */
export function actOnOwnShift(
  call: FunctionCall,
  act: (request: ShiftRequest) => Promise<Record<string, unknown>>,
): Promise<Record<string, unknown>> {
  return actOnShift(call, async (request) => {
    if (!request.isOwn) refuse('not_your_shift', 'This is not your shift.', {}, 403);
    return act(request);
  });
}

async function lockShift(sql: Sql, shiftId: string): Promise<ShiftRow> {
  const { rows } = await sql.query<ShiftRow>('select * from shifts where bubble_id = $1 for no key update', [
    shiftId,
  ]);
  return rows[0] ?? refuse('shift_not_found', 'This shift no longer exists.', {}, 404);
}

function isProviderOf({ provider }: ShiftRow, { bubble_user_id }: Person): boolean {
  return provider !== null && provider === bubble_user_id;
}

export function correctsAttendance({ p_scheduling, p_event_ops, p_time_review }: Person): boolean {
  return p_scheduling || p_event_ops || p_time_review;
}

export function requireOn({ status }: ShiftRow): void {
  if (NOT_ON.includes(status)) refuse('shift_not_active', 'This shift is cancelled or unpublished.');
}

/** When the action was taken: now, or earlier if the phone could only send it now and names a possible time. */
export function momentOf({ body }: FunctionCall, earliest = new Date(0)): Date {
  const now = new Date();
  const taken = body.location_source === 'offline_queued' ? optionalInstant(body, 'client_event_time') : null;
  return taken && earliest < taken && taken < now ? taken : now;
}

export function optionalInstant(body: Record<string, unknown>, field: string): Date | null {
  const value = body[field];
  if (value === null || value === undefined || value === '') return null;
  const instant = new Date(String(value));
  if (Number.isNaN(instant.getTime())) throw new FunctionFailure(400, `${field} is not a time`);
  return instant;
}

export function isSameTime(one: Date | null | undefined, other: Date | null): boolean {
  return one?.getTime() === other?.getTime();
}

/** What the person wrote to explain themselves; empty if they didn't. */
export function reasonIn(body: Record<string, unknown>, field: string): string {
  const written = body[field];
  return typeof written === 'string' ? written.trim() : '';
}

export function positionIn({ latitude, longitude }: Record<string, unknown>): [number, number] {
  if (!isWithin(latitude, 90) || !isWithin(longitude, 180)) {
    throw new FunctionFailure(400, 'A position is required');
  }
  return [latitude, longitude];
}

function isWithin(value: unknown, limit: number): value is number {
  return typeof value === 'number' && Math.abs(value) <= limit;
}

interface Remark {
  flag?: string;
  /** The heading of the reason in the timesheet's notes. */
  label: string;
  reason: string;
}

/** Shows the timesheet's reviewer what was out of the ordinary. */
export async function remark(sql: Sql, timesheetId: string, { flag, label, reason }: Remark): Promise<void> {
  await sql.query('select shift_clock.remark($1, $2, shift_clock.marked($3, $4))', [
    timesheetId,
    flag ?? null,
    label,
    reason,
  ]);
}

/** Tells the reviewer how late a time was sent, because only the phone vouches for it. */
export async function remarkDelay(sql: Sql, timesheetId: string, taken: Date): Promise<void> {
  const minutes = Math.floor((Date.now() - taken.getTime()) / MINUTE_MS);
  if (minutes === 0) return;
  const delay = minutes === 1 ? '1 minute' : `${minutes} minutes`;
  await remark(sql, timesheetId, { label: 'Recorded offline', reason: `sent ${delay} later` });
}

interface TimesheetRow {
  id: string;
  status: string;
  actual_time_start: Date | null;
  time_end: Date | null;
  check_in_lat: number | null;
}

export async function timesheetOf(sql: Sql, shift: ShiftRow): Promise<TimesheetRow | undefined> {
  const { rows } = await sql.query<TimesheetRow>(
    'select t.* from shifts s, shift_clock.timesheet_of(s) t where s.id = $1 and t.id is not null',
    [shift.id],
  );
  return rows[0];
}
