import { useRef } from 'react';

import { chartOf, fetchChartRow, type ChartPatch, type ChartRow, type NativeChart } from '@/api/charts/chart';
import { useChart } from '@/contexts/charts/ChartProvider';

/**
 * For a form that changes a chart. A phone that has just come back online may not show yet what others have written, such as
 * an allergy. So the form reads the chart again before it saves, and writes only over what was read.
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
      // The server refuses changes to a deleted or completed chart, so users aren't asked whether to overwrite anything.
      return chart.isDeleted || chart.chartStatus === 'completed' ? null : valuesOf(chart);
    },
    latest: () => asRead.current.chart,
    patchAsRead: (patch: ChartPatch) => patchChart(patch, asRead.current.row),
  };
}
