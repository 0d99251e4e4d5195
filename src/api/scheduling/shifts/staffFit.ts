import { fetchShiftEvent } from '@/api/shifts/assignment';
import { resolveStateDisplay, usStates } from '@/api/usStates';
import type { LegacyUserId } from '@/lib/ids';
import { ask } from '@/services/ask';
import { getDataClient } from '@/services/supabaseData';

interface Duty {
  shiftType?: string;
  /** The time that is to be worked. */
  span?: { startDate: string; endDate: string };
  /** Where it is to be worked. */
  eventId?: string;
}

/**
 * What speaks against a provider for this duty, as sentences with their name. Only the given parts of the duty are checked.
 */
export async function hindrancesOf(
  provider: { id: LegacyUserId; name: string },
  { shiftType, span, eventId }: Duty,
): Promise<string[]> {
  const { data: person } = await getDataClient()
    .from('users')
    .select('id, primary_role, approved_roles, home_state_id, authorized_states, authorized_regions')
    .eq('bubble_user_id', provider.id)
    .maybeSingle()
    .throwOnError();
  if (!person?.id) return [];
  const { data: blocks } = span
    ? await getDataClient()
        .from('availability_blocks')
        .select('id')
        .eq('user_id', person.id)
        .lt('starts_at', span.endDate)
        .gt('ends_at', span.startDate)
        .limit(1)
        .throwOnError()
    : { data: [] };
  const roles = [person.primary_role, ...(person.approved_roles ?? [])];
  return [
    ...(blocks.length > 0 ? [`${provider.name} has blocked off this time.`] : []),
    ...(shiftType && !rolesFor(shiftType).some((role) => roles.includes(role))
      ? [`${provider.name} isn't approved as ${shiftType}.`]
      : []),
    ...(eventId ? missingRegion(provider.name, person, await stateOf(eventId)) : []),
  ];
}

/** Dispatchers' shifts have the name of their desk, RIDARU, as their type. */
const rolesFor = (shiftType: string) => (shiftType === 'RIDARU' ? [shiftType, 'Dispatcher'] : [shiftType]);

/**
 * Warns the scheduler of people who aren't known to be authorized in the event's state. Returns whether to assign them all
 * the same.
 */
export async function mayAssign(userIds: LegacyUserId[], eventId: string): Promise<boolean> {
  const [state, { data: people }] = await Promise.all([
    stateOf(eventId),
    getDataClient()
      .from('users')
      .select('full_name, home_state_id, authorized_states, authorized_regions')
      .in('bubble_user_id', userIds)
      .order('full_name')
      .throwOnError(),
  ]);
  const hindrances = people.flatMap((person) =>
    missingRegion(person.full_name ?? 'This provider', person, state),
  );
  return (
    hindrances.length === 0 ||
    ask('Assign anyway?', hindrances.join('\n'), { yes: 'Assign anyway', no: 'Go back' })
  );
}

/** The state of the venue, else of the event. Empty if neither is known. */
async function stateOf(eventId: string): Promise<string> {
  const [event] = await Promise.all([fetchShiftEvent(eventId), usStates().load()]);
  return resolveStateDisplay(event?.venueState || event?.eventState);
}

interface Regions {
  home_state_id: string | null;
  authorized_states: string[] | null;
  authorized_regions: string[] | null;
}

function missingRegion(
  name: string,
  { home_state_id, authorized_states, authorized_regions }: Regions,
  state: string,
): string[] {
  const own = [home_state_id, ...(authorized_regions ?? authorized_states ?? [])].filter(Boolean);
  if (!state || own.map(resolveStateDisplay).includes(state)) return [];
  // Somebody without any region on record may still be allowed to work there.
  return [
    own.length > 0 ? `${name} isn't authorized in ${state}.` : `${name} has no authorized regions yet.`,
  ];
}
