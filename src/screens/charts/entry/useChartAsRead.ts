import { useRef } from 'react';

import { chartOf, fetchChartRow, type ChartPatch, type ChartRow, type NativeChart } from '@/api/charts/chart';
import { useChart } from '@/contexts/charts/ChartProvider';

/**
 * For a form over a chart. A phone that has just come back into the network may not show yet what others have written, such
 * as an allergy: the chart is read again before it is sent, and written only over what was read.
 */
export function useChartAsRead<Values>(opened: NativeChart, valuesOf: (chart: NativeChart) => Values) {
  const { patchChart } = useChart();
  const asRead = useRef<{ chart: NativeChart; row?: ChartRow }>({ chart: opened });
  return {
    async readAgain(): Promise<Values | null> {
      const row = await fetchChartRow(opened.id);
      if (!row) return null;
      asRead.current = { row, chart: await chartOf(row) };
      return valuesOf(asRead.current.chart);
    },
    latest: () => asRead.current.chart,
    patchAsRead: (patch: ChartPatch) => patchChart(patch, asRead.current.row),
  };
}
