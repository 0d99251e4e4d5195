import type { Read } from '@/services/data/reads';
import { getDataClient } from '@/services/supabaseData';

/** A first-aid measure that the fast track offers. Charts store its label. */
export interface FastTrackIntervention {
  id: string;
  label: string;
}

/** The measure for which the crew also enters a medication and its dose. */
export const OTC_INTERVENTION_LABEL = 'OTC Medication';

/** Kept on the phone: first aid goes on without a network. */
export const fastTrackInterventions: Read<FastTrackIntervention[]> = {
  name: ['fast-track-interventions'],
  load: fetchInterventions,
  isKept: true,
};

export async function fetchInterventions(): Promise<FastTrackIntervention[]> {
  const { data } = await getDataClient()
    .from('fast_track_interventions')
    .select('id, label')
    .eq('is_active', true)
    .order('sort_order')
    .throwOnError();
  return data;
}
