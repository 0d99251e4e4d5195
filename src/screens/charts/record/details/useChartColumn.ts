import { useState } from 'react';

import type { ChartRow } from '@/api/charts/chart';
import { chooseInColumn } from '@/contexts/charts/chartColumn';
import { useChart } from '@/contexts/charts/ChartProvider';
import { explainError } from '@/lib/text/errorText';
import { showAlert } from '@/services/alert';
import { offerAgain } from '@/services/ask';
import { changed } from '@/services/data/reads';
import { ChangedMeanwhile } from '@/services/unsent/writeUnlessChanged';

/**
 * The column of the chart behind a control. A change shows at once. If it can't be saved, the stored value comes back, and
 * the user reads why. `seen` is the value that was shown on the screen where the user made the choice.
 */
export function useChartColumn<Name extends keyof ChartRow, Value extends ChartRow[Name]>(
  column: Name,
  stored: Value,
  failure: string,
): [value: Value, change: (value: Value, seen?: Value) => void] {
  const chartId = useChart().chart!.id;
  const [wanted, setWanted] = useState<{ value: Value } | null>(null);
  const shown = wanted ? wanted.value : stored;

  function change(value: Value, seen = shown) {
    const write = chooseInColumn(chartId, column, value, seen);
    async function attempt() {
      const mine = { value };
      setWanted(mine);
      try {
        await write();
      } catch (error) {
        const reason = explainError(error, 'Please try again.');
        if (error instanceof ChangedMeanwhile) {
          changed('charts', chartId);
          showAlert(failure, reason);
        } else offerAgain(failure, reason, attempt);
      } finally {
        setWanted((latest) => (latest === mine ? null : latest));
      }
    }
    void attempt();
  }

  return [shown, change];
}
