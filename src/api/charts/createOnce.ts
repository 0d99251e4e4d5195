import { changedFields } from '@/lib/changedFields';

import { createChartNative, toNewChartRow, updateChart, type ChartIntake, type ChartPatch } from './chart';

/**
 * Creates a chart that may have been created before, when only the answer got lost. What the crew has changed since that
 * try, `sent`, is then brought into it.
 */
export async function createChartOnce(intake: ChartIntake, id: string, sent?: ChartIntake): Promise<void> {
  await createChartNative(intake, id);
  if (!sent) return;
  // It is made anew with each try, and no news of the patient.
  const { bubble_id: _id, ...changes } = changedFields<ChartPatch>(
    toNewChartRow(sent),
    toNewChartRow(intake),
  );
  if (Object.keys(changes).length > 0) await updateChart(id, changes);
}
