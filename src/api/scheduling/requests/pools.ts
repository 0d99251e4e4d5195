import { sendAgainIfLost } from '@/services/unsent/lostAnswer';
import { changed } from '@/services/data/reads';
import { getDataClient } from '@/services/supabaseData';
import type { ResponseState } from '@/api/marketplace/responses';
import { resolveStateDisplay } from '@/api/usStates';
import { resolveContractors } from '@/api/timesheets/providers';

import { decisionOf, sendAppNotifications } from './notices';
import { workloadAround, type Decision, type RequesterStats } from './workload';

interface PoolMember {
  userBubbleId: string;
  userId?: string;
  userName?: string;
  primaryRole?: string;
  photoUrl?: string;
}

export interface PoolBidder extends PoolMember {
  requestId: string;
  shiftId: string;
  createdAt?: string;
  notes?: string;
  /** Set after the shift was moved, until the bidder has confirmed the new time. */
  reaffirmRequiredAt: string | null;
  /** Set by `withWorkload`, unless the figures couldn't be read. */
  stats?: RequesterStats;
}

export interface PoolDeclinedUser extends PoolMember {
  /** What the provider answered, or what a scheduler decided. */
  state: string;
  reason: string | null;
  updatedAt?: string;
}

export interface PoolAssignedUser extends PoolMember {
  shiftId: string;
}

/** Identical openings that wait for a scheduler. */
export interface ApprovalGroup {
  groupKey: string;
  representativeId: string;
  /** The row ids and the legacy ids of its shifts. */
  poolShiftIds: string[];
  poolShiftBubbleIds: string[];
  openingsTotal: number;
  assignedCount: number;
  openingsRemaining: number;
  eventId: string;
  eventName: string;
  venueName?: string;
  venueState?: string;
  /** The venue's, else the event's. */
  eventTimeZone: string | null;
  startDate: string;
  endDate: string;
  shiftType: string;
  facilityName?: string;
  unitIdentifier?: string;
  locationHint?: string;
  notes?: string;
  techBagRequired?: boolean;
  interestedBidders: PoolBidder[];
  declinedUsers: PoolDeclinedUser[];
  assignedUsers: PoolAssignedUser[];
}

type Row = Record<string, string | null>;

/** Shifts and events go by their legacy ids. */
type PoolQuery =
  | { shiftId: string }
  | { eventId: string }
  /** A page of the pools that somebody has bid on. It begins after the last pool of the page before. */
  | { limit: number; after: Pick<ApprovalGroup, 'startDate' | 'groupKey'> | null };

/** All pools, the one with a given shift, those of an event, or a page of the queue. */
export async function fetchPendingApprovalGroups(query?: PoolQuery): Promise<ApprovalGroup[]> {
  const { data } = await getDataClient()
    .rpc('pending_approval_groups', query && argumentsOf(query))
    .throwOnError();
  const membersOf = (list: unknown) => list as Row[];
  const people = data.flatMap((row) =>
    [row.interested_bidders, row.declined_users, row.assigned_users].flatMap(membersOf),
  );
  // Bidders are listed without their pictures if these can't be read.
  const known = await resolveContractors(
    people.map(({ user_bubble_id }) => user_bubble_id ?? undefined),
  ).catch(() => null);
  const mapMember = (row: Row): PoolMember => ({
    userBubbleId: row.user_bubble_id ?? '',
    userId: row.user_id ?? undefined,
    userName: row.user_name ?? undefined,
    primaryRole: row.primary_role ?? undefined,
    photoUrl: known?.get(row.user_bubble_id ?? '')?.photoUrl ?? undefined,
  });

  return data.map((row) => ({
    groupKey: row.group_key,
    representativeId: row.representative_id,
    poolShiftIds: row.pool_shift_ids,
    poolShiftBubbleIds: row.pool_shift_bubble_ids,
    openingsTotal: row.openings_total,
    assignedCount: row.assigned_count,
    openingsRemaining: row.openings_remaining,
    eventId: row.event ?? '',
    eventName: row.event_name ?? 'Unknown Event',
    venueName: row.venue_name ?? undefined,
    venueState: resolveStateDisplay(row.venue_state) || undefined,
    eventTimeZone: row.time_zone,
    startDate: row.shift_start_date,
    endDate: row.shift_end_date,
    shiftType: row.type ?? '',
    facilityName: row.facility_name ?? undefined,
    unitIdentifier: row.unit_identifier ?? undefined,
    locationHint: row.location_hint ?? undefined,
    notes: row.notes ?? undefined,
    techBagRequired: row.tech_bag_required ?? undefined,
    interestedBidders: membersOf(row.interested_bidders).map((bidder) => ({
      ...mapMember(bidder),
      requestId: bidder.request_id ?? '',
      shiftId: bidder.shift_id ?? '',
      createdAt: bidder.created_at ?? undefined,
      notes: bidder.notes ?? undefined,
      reaffirmRequiredAt: bidder.reaffirm_required_at ?? null,
    })),
    declinedUsers: membersOf(row.declined_users).map((person) => ({
      ...mapMember(person),
      state: person.state ?? '',
      reason: person.reason ?? null,
      updatedAt: person.updated_at ?? undefined,
    })),
    assignedUsers: membersOf(row.assigned_users).map((person) => ({
      ...mapMember(person),
      shiftId: person.shift_id ?? '',
    })),
  }));
}

function argumentsOf(query: PoolQuery) {
  if ('shiftId' in query) return { p_shift: query.shiftId };
  if ('eventId' in query) return { p_event: query.eventId };
  const { limit, after } = query;
  return { p_limit: limit, ...(after && { p_after_start: after.startDate, p_after_key: after.groupKey }) };
}

/** Adds what the bidders work around the pools' times. Schedulers can also decide without these figures. */
export async function withWorkload(groups: ApprovalGroup[]): Promise<ApprovalGroup[]> {
  const workload = await workloadAround(groups.map(toDecision)).catch(() => null);
  return groups.map((group) => ({
    ...group,
    interestedBidders: group.interestedBidders.map((bidder) => ({
      ...bidder,
      stats: workload?.get(group.groupKey)?.get(bidder.userBubbleId),
    })),
  }));
}

const toDecision = ({ groupKey, interestedBidders, startDate, endDate }: ApprovalGroup): Decision => ({
  key: groupKey,
  userBubbleIds: interestedBidders.map(({ userBubbleId }) => userBubbleId),
  startDate,
  endDate,
});

export interface GroupAssignment {
  userBubbleId: string;
  shiftBubbleId: string;
}

/** Nobody was assigned, because one of the chosen bidders already works at that time. */
export class OverlapConflict extends Error {
  constructor(readonly userBubbleId: string) {
    super('One of them already has an overlapping shift.');
  }
}

/** Assigns these bidders to the pool's open shifts and tells them. Once the pool is full, the other bidders are told too. */
export async function assignShiftGroupUsers(
  poolShiftBubbleIds: string[],
  userBubbleIds: string[],
): Promise<{ assignedCount: number; autoRejectedCount: number; assignments: GroupAssignment[] }> {
  const client = getDataClient();
  const { data } = await sendAgainIfLost(() =>
    client
      .rpc('assign_shift_group_users_tx', {
        p_pool_shift_bubble_ids: poolShiftBubbleIds,
        p_user_bubble_ids: userBubbleIds,
      })
      .throwOnError(),
  );
  const { error, user_bubble_id } = data as { error?: string; user_bubble_id?: string };
  if (error === 'overlap_conflict') throw new OverlapConflict(user_bubble_id ?? '');
  const answer = decisionOf<Assigned>(data);
  changed('marketplace');
  const { assignments } = answer;
  const { data: notices } = await client.rpc('build_bid_assigned_notifications', {
    p_shift_bubble_ids: assignments.map(({ shift_bubble_id }) => shift_bubble_id),
    p_user_bubble_ids: assignments.map(({ user_bubble_id }) => user_bubble_id),
  });
  await sendAppNotifications(notices);
  return {
    assignedCount: answer.assigned_count,
    autoRejectedCount: answer.auto_rejected_count,
    assignments: assignments.map(({ user_bubble_id, shift_bubble_id }) => ({
      userBubbleId: user_bubble_id,
      shiftBubbleId: shift_bubble_id,
    })),
  };
}

interface Assigned {
  assigned_count: number;
  auto_rejected_count: number;
  assignments: { user_bubble_id: string; shift_bubble_id: string }[];
}

/** Takes a bidder out of the pool and tells them, but not why: the note is for schedulers. */
export async function declineShiftGroupUser(
  poolShiftBubbleIds: string[],
  userBubbleId: string,
  notes?: string,
): Promise<void> {
  const { data } = await getDataClient()
    .rpc('decline_shift_group_user_tx', {
      p_pool_shift_bubble_ids: poolShiftBubbleIds,
      p_user_bubble_id: userBubbleId,
      p_notes: notes,
    })
    .throwOnError();
  const { notifications } = decisionOf<{ notifications: unknown }>(data);
  changed('marketplace');
  await sendAppNotifications(notifications);
}

/** What one member of staff answered to one shift. */
export interface AdminShiftResponse {
  interestId: string;
  userId: string;
  userBubbleId: string;
  userName: string;
  primaryRole?: string;
  state: ResponseState;
  adminOutcome?: string;
  respondedAt: string;
  isAssigned: boolean;
}

export async function fetchShiftResponses(shiftBubbleId: string): Promise<AdminShiftResponse[]> {
  const client = getDataClient();
  const { data: shift } = await client
    .from('shifts')
    .select('id')
    .eq('bubble_id', shiftBubbleId)
    .maybeSingle()
    .throwOnError();
  if (!shift) return [];
  const { data } = await client.rpc('shift_responses_for_shift', { p_shift_id: shift.id }).throwOnError();
  return data.map((row) => ({
    interestId: row.interest_id,
    userId: row.user_id,
    userBubbleId: row.user_bubble_id,
    userName: row.user_name?.trim() || 'Unknown staff',
    primaryRole: row.primary_role ?? undefined,
    state: row.state as ResponseState,
    adminOutcome: row.admin_outcome ?? undefined,
    respondedAt: row.responded_at,
    isAssigned: row.is_assigned,
  }));
}
