import type { Read } from '@/services/data/reads';

import { fetchOpenIncidentsWithCharts, type OpenIncidentSummary } from '../crew/incident';

/** The open calls of an event with their charts, for a tent that takes over a patient. */
export const incomingPatients = (eventId: string): Read<OpenIncidentSummary[]> => ({
  name: ['incidents', eventId, 'with patients'],
  load: () => fetchOpenIncidentsWithCharts(eventId),
  follows: [
    { table: 'cad_incidents', filter: `event_id=eq.${eventId}` },
    { table: 'chart_cards', filter: `event_id=eq.${eventId}` },
  ],
});
