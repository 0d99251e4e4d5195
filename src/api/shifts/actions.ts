import { phoneZone } from '@/lib/time/days';
import { randomUuid } from '@/lib/randomUuid';
import { isOnlyLooking, messageOf } from '@/lib/text/errorText';
import { parseEfEnvelope, textOf } from '@/services/edgeEnvelope';
import type { LocationFix } from '@/services/location/requiredLocation';
import { sendAgainIfLost } from '@/services/unsent/lostAnswer';
import { serverNow } from '@/services/serverClock';
import { getDataClient, invokeEdgeFunction } from '@/services/supabaseData';

import type { Shift } from './shift';

export interface ActionFailure {
  success: false;
  /** Why it failed, in words, if that is known. */
  error?: string;
  /**
   * Such as "early_reason_required", "too_early", "nudge_active" or "timesheet_locked"; "unreachable" when no usable answer
   * came. The server may have done it all the same, so the same action can be sent again.
   */
  errorCode: string;
  errorDetails?: Record<string, unknown>;
  cause?: unknown;
}

export type ActionResult<Fields = unknown> = ({ success: true } & Fields) | ActionFailure;

interface SendingOptions {
  /** Give the same key to send the same action again. */
  idempotencyKey?: string;
  /** The action was taken without a network and is sent now. */
  offline?: boolean;
}

export interface CheckedIn {
  timesheetId?: string;
  clockInTime: string;
  endedOfficeWork?: string;
  /** Earlier work without an end: the provider still has to say when they finished. */
  unfinishedWork?: string;
}

export async function checkInToShift(
  shiftId: string,
  fix: LocationFix,
  options: SendingOptions & {
    earlyCheckInReason?: string;
    lateCheckInReason?: string;
  } = {},
): Promise<ActionResult<CheckedIn>> {
  const result = await runAction('Check-in', 'shift-check-in', {
    shift_id: shiftId,
    time_zone: phoneZone(),
    ...requestMark(options.idempotencyKey),
    ...positionOf(fix, options.offline),
    early_check_in_reason: options.earlyCheckInReason || undefined,
    late_check_in_reason: options.lateCheckInReason,
  });
  if (!result.success) return result;
  const { timesheet_id, clock_in_time, ended_office_work, unfinished_work } = result.payload;
  return {
    success: true,
    timesheetId: textOf(timesheet_id),
    clockInTime: textOf(clock_in_time) ?? serverNow(),
    endedOfficeWork: textOf(ended_office_work),
    unfinishedWork: textOf(unfinished_work),
  };
}

export async function checkOutFromShift(
  shiftId: string,
  fix: LocationFix,
  timesheetId?: string,
  options: SendingOptions & { lateCheckOutReason?: string; earlyCheckOutReason?: string } = {},
): Promise<ActionResult<{ clockOutTime: string }>> {
  const result = await runAction('Check-out', 'shift-check-out', {
    shift_id: shiftId,
    ...requestMark(options.idempotencyKey),
    ...positionOf(fix, options.offline),
    timesheet_id: timesheetId || undefined,
    late_check_out_reason: options.lateCheckOutReason,
    early_check_out_reason: options.earlyCheckOutReason,
  });
  if (!result.success) return result;
  return { success: true, clockOutTime: textOf(result.payload.clock_out_time) ?? serverNow() };
}

/** Takes back the check-in that the user has `seen`. Another check-in that was made since stays. */
export async function undoCheckIn(
  shiftId: string,
  reason?: string,
  seen?: Pick<Shift, 'providerId' | 'clockInTime'>,
): Promise<ActionResult<{ shiftStatus?: string; actorRole?: string }>> {
  const result = await runAction('Undo check-in', 'shift-undo-check-in', {
    shift_id: shiftId,
    reason: reason ?? null,
    seen_provider: seen?.providerId,
    seen_clock_in: seen?.clockInTime,
  });
  if (!result.success) return result;
  const { shift_status, actor_role } = result.payload;
  return { success: true, shiftStatus: textOf(shift_status), actorRole: textOf(actor_role) };
}

/** Records after the fact when somebody else's work began, and perhaps ended. */
export async function adminClockInProvider(
  shiftId: string,
  clockInTime: string,
  options: {
    clockOutTimeIso?: string | null;
    note?: string | null;
    timeZone?: string | null;
    /** The provider whose hours these are: the shift may have gone to somebody else since. */
    providerId?: string | null;
    idempotencyKey?: string;
  } = {},
): Promise<ActionResult<{ shiftStatus?: string; timesheetId?: string }>> {
  const result = await runAction('Admin clock-in', 'shift-admin-clock-in', {
    shift_id: shiftId,
    clock_in_time: clockInTime,
    clock_out_time: options.clockOutTimeIso ?? null,
    note: options.note ?? null,
    time_zone: options.timeZone ?? null,
    seen_provider: options.providerId ?? undefined,
    idempotency_key: options.idempotencyKey ?? randomUuid(),
  });
  if (!result.success) return result;
  const { shift_status, timesheet_id } = result.payload;
  return { success: true, shiftStatus: textOf(shift_status), timesheetId: textOf(timesheet_id) };
}

export async function markEnRoute(
  shiftId: string,
  arrival?: { etaMinutes: number; eta: string },
  fix?: LocationFix,
): Promise<ActionResult> {
  const result = await runAction('En route', 'shift-en-route', {
    shift_id: shiftId,
    ...requestMark(),
    ...(arrival && { eta_minutes: arrival.etaMinutes, eta: arrival.eta }),
    ...(fix && positionOf(fix)),
  });
  return result.success ? { success: true } : result;
}

/** Confirms a shift at the times that the provider has `seen`. If it was moved since, this fails with "changed". */
export async function confirmShiftAttendance(
  shiftId: string,
  seen?: Pick<Shift, 'startDate' | 'endDate'>,
): Promise<ActionResult<{ confirmedAt: string }>> {
  const result = await runAction('Confirm', 'shift-confirm', {
    shift_id: shiftId,
    ...requestMark(),
    seen_start: seen?.startDate || undefined,
    seen_end: seen?.endDate || undefined,
  });
  if (!result.success) return result;
  return { success: true, confirmedAt: textOf(result.payload.confirmation_time) ?? serverNow() };
}

/** What the provider reports at the end of a shift that asks for it. */
export async function submitShiftWrapUp(
  shiftId: string,
  { notes, releasedBy }: { notes: string | null; releasedBy: string },
): Promise<{ success: true; submittedAt: string } | Omit<ActionFailure, 'errorCode'>> {
  const submittedAt = serverNow();
  const report = {
    wrap_up_completed: true,
    wrap_up_notes: notes,
    wrap_up_released_by: releasedBy,
    wrap_up_submitted_at: submittedAt,
    modified_date: submittedAt,
    sync_source: 'local',
  };
  try {
    const { data } = await sendAgainIfLost(() =>
      getDataClient()
        .from('shifts')
        .update(report)
        .eq('bubble_id', shiftId)
        .select('bubble_id')
        .throwOnError(),
    );
    // Row level security refuses without an error.
    if (data.length === 0) throw new Error('This shift is no longer yours to wrap up.');
    return { success: true, submittedAt };
  } catch (error) {
    console.warn('[Shifts] submitShiftWrapUp failed:', messageOf(error));
    return { success: false, error: messageOf(error), cause: error };
  }
}

async function runAction(
  label: string,
  name: string,
  body: Record<string, unknown>,
): Promise<ActionResult<{ payload: Record<string, unknown> }>> {
  const answer = await sendAgainIfLost(async () => {
    const answer = await invokeEdgeFunction(name, { body });
    if (answer.error) throw answer.error;
    return answer;
  }).catch((error: unknown) => ({ data: null, error }));
  const envelope = await parseEfEnvelope(answer);
  if (envelope.ok) return { success: true, payload: envelope.payload };
  const { errorCode, errorMessage, payload } = envelope;
  console.warn(`[Shifts] ${label} failed:`, errorCode, errorMessage);
  if (!payload && !isOnlyLooking(answer.error)) return { success: false, errorCode: 'unreachable' };
  const errorDetails = payload?.error as Record<string, unknown> | undefined;
  return { success: false, error: errorMessage, errorCode, errorDetails };
}

/** The marks by which the server knows a repeated request, and when the user acted. */
export function requestMark(idempotencyKey = randomUuid()) {
  return { idempotency_key: idempotencyKey, client_event_time: new Date().toISOString() };
}

function positionOf({ latitude, longitude, accuracy }: LocationFix, offline = false) {
  return {
    latitude,
    longitude,
    location_accuracy_m: accuracy,
    location_source: offline ? 'offline_queued' : 'device_gps',
  };
}
