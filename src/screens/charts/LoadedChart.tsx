import type { ReactElement } from 'react';

import type { NativeChart } from '@/api/charts/chart';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { ChartProvider, useChart } from '@/contexts/charts/ChartProvider';

import { MissingChart } from './MissingChart';

interface LoadedChartProps {
  chartId: string;
  /** The screen's title while there is no chart to show. */
  title: string;
  onBack: () => void;
  children: (chart: NativeChart) => ReactElement;
}

/** Opens a chart's screen once the chart is loaded. */
export function LoadedChart({ chartId, ...form }: LoadedChartProps) {
  return (
    <ChartProvider chartId={chartId}>
      <OnceLoaded {...form} />
    </ChartProvider>
  );
}

function OnceLoaded({ title, onBack, children }: Omit<LoadedChartProps, 'chartId'>) {
  const { chart } = useChart();
  if (chart) return children(chart);
  return (
    <Screen header={<ScreenHeader title={title} onBack={onBack} />}>
      <MissingChart />
    </Screen>
  );
}
