import { fetchChartColumn, isPatched, updateChart, type ChartPatch, type ChartRow } from '@/api/charts/chart';
import { patchedChart } from '@/api/charts/rules/chartPatch';
import { lookBeforeTelling, writeInTurn } from '@/services/unsent/lostAnswer';
import { ChangedMeanwhile } from '@/services/unsent/writeUnlessChanged';
import { endsWithSession } from '@/services/waitingQuestions';

import { mirrorInRecord } from './shownRecord';

export async function patchRecord(chartId: string, patch: ChartPatch, asRead?: ChartRow): Promise<void> {
  try {
    await updateChart(chartId, patch, asRead);
  } catch (failure) {
    const isDone = await lookBeforeTelling(failure, () => isPatched(chartId, patch, asRead));
    if (!isDone) throw failure;
  }
  await mirrorInRecord(chartId, (record) => ({ ...record, chart: patchedChart(record.chart, patch) }));
}

/**
 * By column and chart, the values that the user has seen or chosen since the server last confirmed one. Any of them may be
 * stored.
 */
const ownChoices = new Map<string, unknown[]>();
endsWithSession(() => ownChoices.clear());

/**
 * Chooses a value for a column in which the user saw `seen`. The returned function writes it, and can be called again after
 * a failure. The last choice is always written last, whichever screen shows by then. If a colleague has set another value
 * since, the write fails. In a list, only the user's additions and removals are written.
 */
export function chooseInColumn<Name extends keyof ChartRow, Value extends ChartRow[Name]>(
  chartId: string,
  column: Name,
  value: Value,
  seen: Value,
): () => Promise<void> {
  const name = `${column} of ${chartId}`;
  const known = [seen, ...(ownChoices.get(name) ?? [])];
  ownChoices.set(name, [...known, value]);

  async function write(): Promise<void> {
    const now = await fetchChartColumn(chartId, column);
    const isList = Array.isArray(value);
    // A switch shows an empty column as off. But whoever saw no answer hasn't seen a colleague's "No".
    const isKnown = [value, ...known].some((one) => one === now || (!one && (now ?? '') === ''));
    if (!isList && !isKnown) throw new ChangedMeanwhile();
    const wanted = isList ? withChanges(listOf(now), listOf(seen), value) : value;
    try {
      await patchRecord(chartId, { [column]: wanted }, { [column]: now } as unknown as ChartRow);
    } catch (error) {
      if (isList && error instanceof ChangedMeanwhile) return write();
      throw error;
    }
    const chosen = ownChoices.get(name) ?? [];
    ownChoices.set(name, chosen.slice(chosen.indexOf(value)));
  }
  return () =>
    writeInTurn(name, write).catch((error: unknown) => {
      // The failure doesn't matter any more if the user has chosen again since, or has signed out.
      if (Array.isArray(value) || ownChoices.get(name)?.at(-1) === value) throw error;
    });
}

const listOf = (value: unknown) => (Array.isArray(value) ? (value as unknown[]) : []);

function withChanges(now: unknown[], seen: unknown[], chosen: unknown[]): unknown[] {
  const left = now.filter((one) => chosen.includes(one) || !seen.includes(one));
  return [...left, ...chosen.filter((one) => !seen.includes(one) && !now.includes(one))];
}
