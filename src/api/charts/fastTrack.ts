import { randomUuid } from '@/lib/randomUuid';
import { getDataClient } from '@/services/supabaseData';

import { toNewChartRow, type ChartIntake } from './chart';
import { toTreatmentRow, type TreatmentFields } from './treatments';

/** Makes the chart, adds what was done and completes it, in one step. Sent again with the same id, it stays one chart. */
export async function createFastTrackChart(
  intake: ChartIntake,
  treatments: TreatmentFields[],
  id = randomUuid(),
): Promise<{ id: string }> {
  await getDataClient()
    .rpc('create_fast_track_chart', {
      p_id: id,
      p_chart: { ...toNewChartRow(intake) },
      p_treatments: treatments.map(toTreatmentRow),
    })
    .throwOnError();
  return { id };
}
