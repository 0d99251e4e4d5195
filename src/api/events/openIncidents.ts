/*
 * Builds a read that fetches up to 50 unfinished incidents of one event and gives each a title
 * that can be shown.
 */
import type { Read } from '@/services/data/reads';
import { getDataClient } from '@/services/supabaseData';

const MAX_INCIDENTS = 50;

/** An event's calls that dispatch hasn't finished yet. */
export const openIncidents = (eventId: string): Read<{ id: string; title: string }[]> => ({
  name: ['events', eventId, 'open incidents'],
  async load() {
    const { data } = await getDataClient()
      .from('cad_incidents')
      .select('id, call_type_label, incident_num')
      .eq('event_id', eventId)
      .in('status', ['Pending', 'In Progress'])
      .limit(MAX_INCIDENTS)
      .throwOnError();
    // An empty label counts as missing. Without a label, number 12 becomes "Incident #12".
    return data.map(({ id, call_type_label, incident_num }) => ({
      id,
      title: call_type_label || (incident_num ? `Incident #${incident_num}` : 'Untitled incident'),
    }));
  },
});
