import { changedFields } from '@/lib/changedFields';
import { isUnanswered, lookBeforeTelling, sendAgainIfLost } from '@/services/unsent/lostAnswer';
import { isWritten } from '@/services/unsent/writeUnlessChanged';

import {
  createChartNative,
  fetchChartRow,
  toNewChartRow,
  updateChart,
  type ChartIntake,
  type ChartPatch,
} from './chart';

/** Nobody could tell whether it is there, or it isn't yet as it was sent last. */
export class ChartMayBeThere extends Error {
  constructor() {
    super('The chart may already exist. Try again here to avoid a duplicate.');
  }
}

/**
 * Creates a chart. Each time that it was `tried` before, it may have been created, with only the answer lost: what the crew
 * has changed since any of them is then brought into it.
 */
export async function createChartOnce(
  intake: ChartIntake,
  id: string,
  tried: ChartIntake[] = [],
): Promise<void> {
  const now = toNewChartRow(intake);
  const changed = tried.map((before) => changedFields<ChartPatch>(toNewChartRow(before), now));
  // It is made anew with each try, and no news of the patient.
  const { bubble_id: _id, ...changes } = Object.assign({}, ...changed) as ChartPatch;
  try {
    await sendAgainIfLost(async () => {
      await createChartNative(intake, id);
      if (Object.keys(changes).length > 0) await updateChart(id, changes);
    });
  } catch (failure) {
    await failUnlessThere(failure, id, changes);
  }
}

/** Before anybody is told that there is no chart, and enters the patient again. */
export async function failUnlessThere(failure: unknown, id: string, changes: ChartPatch = {}): Promise<void> {
  const found = await lookBeforeTelling(failure, async () => ({ row: await fetchChartRow(id) }));
  if (found ? !found.row : !isUnanswered(failure)) throw failure;
  const stored: Record<string, unknown> | null | undefined = found?.row;
  const isWhole = stored && Object.entries(changes).every(([name, value]) => isWritten(value, stored[name]));
  if (!isWhole) throw new ChartMayBeThere();
}
