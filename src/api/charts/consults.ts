import type { Read } from '@/services/data/reads';
import { getDataClient } from '@/services/supabaseData';

/** Whom the last request for a consult has called: '' when no physician was there, null when the log doesn't tell. */
export const calledPhysicians = (chartId: string): Read<string | null> => ({
  name: ['charts', chartId, 'called physicians'],
  async load() {
    const { data } = await getDataClient()
      .from('chart_completion_log')
      .select('subject')
      .match({ chart_id: chartId, action: 'consult_requested' })
      .order('created_at', { ascending: false })
      .limit(1)
      .maybeSingle()
      .throwOnError();
    return data && (data.subject ?? '');
  },
});
