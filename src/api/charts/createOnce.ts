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

/** Nobody knows whether the chart was created, or it still lacks the latest changes. */
export class ChartMayBeThere extends Error {
  constructor() {
    super('The chart may already exist. Try again here to avoid a duplicate.');
  }
}

/**
 * Creates a chart. `tried` holds what earlier tries have sent: one of them may have created the chart, with only the answer
 * lost. The chart then gets what the crew has changed since.
 */
export async function createChartOnce(
  intake: ChartIntake,
  id: string,
  tried: ChartIntake[] = [],
): Promise<void> {
  const now = toNewChartRow(intake);
  const changed = tried.map((before) => changedFields<ChartPatch>(toNewChartRow(before), now));
  // Each try makes a new `bubble_id`, which is no change by the crew.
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

/** After a failure, checks whether the chart exists all the same. Otherwise the crew might enter the patient again. */
export async function failUnlessThere(failure: unknown, id: string, changes: ChartPatch = {}): Promise<void> {
  const found = await lookBeforeTelling(failure, async () => ({ row: await fetchChartRow(id) }));
  if (found ? !found.row : !isUnanswered(failure)) throw failure;
  const stored: Record<string, unknown> | null | undefined = found?.row;
  const isWhole = stored && Object.entries(changes).every(([name, value]) => isWritten(value, stored[name]));
  if (!isWhole) throw new ChartMayBeThere();
}
