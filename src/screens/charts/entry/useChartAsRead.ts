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
      const chart = await chartOf(row);
      asRead.current = { row, chart };
      // Nobody need decide about what the server refuses.
      return chart.isDeleted || chart.chartStatus === 'completed' ? null : valuesOf(chart);
    },
    latest: () => asRead.current.chart,
    patchAsRead: (patch: ChartPatch) => patchChart(patch, asRead.current.row),
  };
}
