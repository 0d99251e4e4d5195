import type { LegacyUserId } from '@/lib/ids';
import { changed } from '@/services/data/reads';
import { serverNow } from '@/services/serverClock';
import { getDataClient } from '@/services/supabaseData';

import { notifySchedulersOfShiftRequest } from '../notifications/notices';
import type { AuthUser } from '../session/authUser';
import { toIso } from '../shifts/shift';

import { askLegacy, needsLegacyRoad } from './legacyRoad';
import { placesOfEvents } from './places';

/** A bid for an open shift, or a request to cover a colleague's shift. */
export type ShiftRequestType = 'open_bid' | 'coverage';

export interface MyShiftRequest {
  requestId: string;
  /** The shift's legacy id. */
  shiftId: string;
  shift: {
    eventName: string;
    facilityName: string;
    shiftType: string;
    /** Empty if the shift's times aren't known. */
    startDate: string;
    endDate: string;
    eventTimeZone: string | null;
  };
  requestType: ShiftRequestType;
  status: string;
  requestingProviderId: string;
  originalProviderId: string | null;
  originalProviderName?: string;
  createdAt: string | null;
  resolvedAt: string | null;
  resolvedById: string | null;
  notes: string | null;
}

const MAX_REQUESTS = 20;

/** The provider's requests that nobody has decided, the newest first. */
export async function fetchMyPendingRequests(userId: LegacyUserId): Promise<MyShiftRequest[]> {
  const { data: requests } = await getDataClient()
    .from('shift_trade_requests')
    .select(
      `id, bubble_id, shift, requesting_provider, original_provider, request_type, status, notes, resolved_by,
      resolved_date, created_date`,
    )
    .eq('requesting_provider', userId)
    .eq('status', 'pending')
    .order('created_date', { ascending: false })
    .limit(MAX_REQUESTS)
    .throwOnError();
  if (requests.length === 0) return [];

  const { data: shifts } = await getDataClient()
    .from('shifts')
    .select('bubble_id, shift_start_date, shift_end_date, type, event, assigned_facility')
    .in('bubble_id', [...new Set(requests.map(({ shift }) => shift))])
    .throwOnError();
  const placeOf = await placesOfEvents(shifts.map(({ event }) => event));

  return requests.map((row) => {
    const shift = shifts.find(({ bubble_id }) => bubble_id === row.shift);
    const { eventName, timeZone } = placeOf(shift?.event);
    return {
      requestId: row.id,
      shiftId: row.shift,
      shift: {
        eventName: eventName ?? 'Unknown Event',
        facilityName: shift?.assigned_facility ?? '',
        shiftType: shift?.type ?? '',
        startDate: toIso(shift?.shift_start_date ?? null) ?? '',
        endDate: toIso(shift?.shift_end_date ?? null) ?? '',
        eventTimeZone: timeZone,
      },
      requestType: row.request_type === 'coverage' ? 'coverage' : 'open_bid',
      status: row.status,
      requestingProviderId: row.requesting_provider,
      originalProviderId: row.original_provider,
      createdAt: row.created_date,
      resolvedAt: row.resolved_date,
      resolvedById: row.resolved_by,
      notes: row.notes,
    };
  });
}

interface NewRequest {
  /** The shift's legacy id. */
  shiftId: string;
  requestType: ShiftRequestType;
  notes?: string;
  /** The event's name, date and time zone are for the notice to the schedulers. */
  eventName?: string;
  shiftDate?: string;
  timeZone?: string | null;
}

const ALREADY_THERE = '23505';

/** Asks the schedulers for a shift. However often it is sent, there is one request. */
export async function submitShiftRequest(
  user: Pick<AuthUser, 'userId' | 'firstName'>,
  { shiftId, requestType, notes, eventName, shiftDate, timeZone }: NewRequest,
): Promise<void> {
  if (needsLegacyRoad()) {
    await askLegacy('shift-request', {
      shift_id: shiftId,
      user_id: user.userId,
      request_type: requestType,
      notes: notes ?? '',
    });
  } else {
    const now = new Date(serverNow());
    await getDataClient()
      .from('shift_trade_requests')
      .insert({
        bubble_id: newRequestId(now),
        shift: shiftId,
        requesting_provider: user.userId,
        original_provider: requestType === 'coverage' ? await ownerOf(shiftId) : null,
        request_type: requestType,
        status: 'pending',
        notes: notes ?? null,
        sync_source: 'local',
        created_date: now.toISOString(),
        modified_date: now.toISOString(),
      })
      .throwOnError()
      .then(undefined, (error: { code?: string }) => {
        // The request is already there: the answer to an earlier attempt got lost.
        if (error.code !== ALREADY_THERE) throw error;
      });
    void notifySchedulersOfShiftRequest({
      shiftId,
      requesterId: user.userId,
      requesterName: user.firstName || 'A provider',
      requestType,
      eventName,
      shiftDate,
      timeZone,
    });
  }
  changed('marketplace');
}

/** The provider who has the shift. If that can't be read, the request is made without it. */
async function ownerOf(shiftId: string): Promise<string | null> {
  const { data } = await getDataClient()
    .from('shifts')
    .select('provider')
    .eq('bubble_id', shiftId)
    .maybeSingle();
  return data?.provider ?? null;
}

function newRequestId(now: Date): string {
  const letters = Array.from({ length: 6 }, () => Math.floor(Math.random() * 36).toString(36));
  return `local_str_${now.getTime()}_${letters.join('')}`;
}

/** Takes the request back. Fails when it has been decided meanwhile. */
export async function cancelShiftRequest(requestId: string): Promise<void> {
  if (needsLegacyRoad()) {
    await askLegacy('shift-request-cancel', { request_id: requestId });
  } else {
    const { data } = await getDataClient()
      .from('shift_trade_requests')
      .update({ status: 'cancelled', modified_date: new Date().toISOString(), sync_source: 'local' })
      .eq(requestId.startsWith('local_') ? 'bubble_id' : 'id', requestId)
      .select('id')
      .throwOnError();
    if (data.length === 0) throw new Error('This request has already been decided.');
  }
  changed('marketplace');
}
