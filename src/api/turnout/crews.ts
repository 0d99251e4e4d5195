import { onlyTellsWhereItIs, refreshEventCrews } from '@/api/dispatch/board';
import type { LegacyUserId } from '@/lib/ids';
import { pictureAddress } from '@/lib/pictureAddress';
import { sendAgainIfLost } from '@/services/unsent/lostAnswer';
import { changed, type Read } from '@/services/data/reads';
import { getDataClient } from '@/services/supabaseData';

/** Somebody who works at the event now or next. */
export interface CrewRosterMember {
  id: LegacyUserId;
  fullName: string;
  role: string;
  /** The unit that they work on, by its legacy id and its call sign. */
  assignedUnit: string | null;
  unitIdSearchable: string | null;
  avatarUrl?: string;
}

/** A unit with the crew that works on it together. It may have several in a day. */
export interface UnitTour {
  unitBubbleId: string;
  unitIdSearchable: string;
  unitType: string | null;
  /** The unit's status now. */
  unitStatus: string;
  tourStart: string;
  tourEnd: string | null;
  crew: UnitTourCrewMember[];
}

export interface UnitTourCrewMember {
  providerId: LegacyUserId;
  name: string;
  role: string;
  clockIn: string | null;
}

export interface EventCrews {
  roster: CrewRosterMember[];
  tours: UnitTour[];
}

const TEAM_MEMBER = 'Team Member';

/** Who works at the event, as the shifts say now. */
export const eventCrews = (eventId: string): Read<EventCrews> => ({
  name: ['event-crews', eventId],
  async load() {
    await refreshEventCrews(eventId);
    const [roster, tours] = await Promise.all([fetchEventCrewRoster(eventId), fetchEventUnitTours(eventId)]);
    return { roster, tours };
  },
  // Only `shift_withdrawals` reports a shift that the user may no longer see, or whose provider was deactivated.
  follows: [
    { table: 'cad_units', event: 'UPDATE', filter: `event_id=eq.${eventId}` },
    { table: 'shifts', filter: `event=eq.${eventId}` },
    { table: 'shift_withdrawals' },
  ],
  take: onlyTellsWhereItIs,
  isKept: true,
});

async function fetchEventCrewRoster(eventId: string): Promise<CrewRosterMember[]> {
  const { data } = await getDataClient().rpc('get_event_crew_roster', { p_event_id: eventId }).throwOnError();
  return data.map((row) => ({
    id: row.provider_id,
    fullName: row.full_name || 'Unknown',
    role: row.primary_role || TEAM_MEMBER,
    assignedUnit: row.assigned_unit || null,
    unitIdSearchable: row.unit_id_searchable || null,
    avatarUrl: pictureAddress(row.avatar_url),
  }));
}

interface CrewRow {
  provider_id: string;
  name?: string;
  role?: string;
  clock_in?: string;
}

async function fetchEventUnitTours(eventId: string): Promise<UnitTour[]> {
  const { data } = await getDataClient().rpc('get_event_unit_tours', { p_event_id: eventId }).throwOnError();
  return data.map((row) => ({
    unitBubbleId: row.unit_bubble_id,
    unitIdSearchable: row.unit_id_searchable,
    unitType: row.unit_type,
    unitStatus: row.unit_status,
    tourStart: row.tour_start,
    tourEnd: row.tour_end,
    crew: ((row.crew ?? []) as unknown as CrewRow[]).map((member) => ({
      providerId: member.provider_id,
      name: member.name || 'Unknown',
      role: member.role || TEAM_MEMBER,
      clockIn: member.clock_in ?? null,
    })),
  }));
}

const reloadEventCrews = (eventId: string): void => changed('event-crews', eventId);

/** Looks up who is on the unit, for its phones and the boards. */
export async function reloadUnitCrewData(eventId: string, unitBubbleId: string): Promise<void> {
  await sendAgainIfLost(() =>
    getDataClient().rpc('refresh_unit_crew_data', { p_unit_bubble_id: unitBubbleId }).throwOnError(),
  );
  reloadEventCrews(eventId);
}

/** Puts a unit into service, which dispatch sees at once. */
export async function activateUnitStartOfShift(eventId: string, unitBubbleId: string): Promise<void> {
  await sendAgainIfLost(() =>
    getDataClient()
      .rpc('update_unit_status_mdt', { p_unit_bubble_id: unitBubbleId, p_new_status: 'Start of Shift' })
      .throwOnError(),
  );
  reloadEventCrews(eventId);
}
