import type { LegacyUserId } from '@/lib/ids';
import { getDataClient } from '@/services/supabaseData';

interface Duty {
  shiftType?: string;
  /** The time that is to be worked. */
  span?: { startDate: string; endDate: string };
}

/** Why somebody can't work so, as sentences with their name. Only what is given is looked at. */
export async function hindrancesOf(
  provider: { id: LegacyUserId; name: string },
  { shiftType, span }: Duty,
): Promise<string[]> {
  const { data: person } = await getDataClient()
    .from('users')
    .select('id, primary_role, approved_roles')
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
  return [
    ...(blocks.length > 0 ? [`${provider.name} has blocked off this time.`] : []),
    ...(shiftType && person.primary_role !== shiftType && !person.approved_roles?.includes(shiftType)
      ? [`${provider.name} isn't approved as ${shiftType}.`]
      : []),
  ];
}
