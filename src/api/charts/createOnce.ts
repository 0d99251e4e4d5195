import { createChartNative, toNewChartRow, updateChart, type ChartIntake, type ChartPatch } from './chart';

/** Made anew with each try, and no news of the patient. */
const OF_THE_TRY = 'bubble_id';

/**
 * Creates a chart that may have been created before, when only the answer got lost. What the crew has changed since that
 * try, `sent`, is then brought into it.
 */
export async function createChartOnce(intake: ChartIntake, id: string, sent?: ChartIntake): Promise<void> {
  await createChartNative(intake, id);
  const changes = sent && changesBetween(toNewChartRow(sent), toNewChartRow(intake));
  if (changes && Object.keys(changes).length > 0) await updateChart(id, changes);
}

function changesBetween(before: object, now: object): ChartPatch {
  const [old, current] = [new Map(Object.entries(before)), new Map(Object.entries(now))];
  const columns = [...new Set([...old.keys(), ...current.keys()])].filter(
    (column) =>
      column !== OF_THE_TRY && JSON.stringify(old.get(column)) !== JSON.stringify(current.get(column)),
  );
  return Object.fromEntries(columns.map((column) => [column, current.get(column) ?? null]));
}
