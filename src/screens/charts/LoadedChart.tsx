import type { ReactElement } from 'react';

import type { NativeChart } from '@/api/charts/chart';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { ErrorState } from '@/components/states/ErrorState';
import { LoadingState } from '@/components/states/LoadingState';
import { Notice } from '@/components/states/Notice';
import { ChartProvider, useChart } from '@/contexts/charts/ChartProvider';

interface LoadedChartProps {
  chartId: string;
  /** Of the form, while its chart isn't there. */
  title: string;
  onBack: () => void;
  children: (chart: NativeChart) => ReactElement;
}

/** A screen with a form over a chart, which begins once that is known. */
export function LoadedChart({ chartId, ...form }: LoadedChartProps) {
  return (
    <ChartProvider chartId={chartId}>
      <OnceLoaded {...form} />
    </ChartProvider>
  );
}

function OnceLoaded({ title, onBack, children }: Omit<LoadedChartProps, 'chartId'>) {
  const { chart, isLoading, failed, isRefreshing, refresh } = useChart();
  if (chart) return children(chart);
  return (
    <Screen header={<ScreenHeader title={title} onBack={onBack} />}>
      {isLoading ? (
        <LoadingState label="Loading chart" />
      ) : failed ? (
        <ErrorState retrying={isRefreshing} onRetry={refresh} />
      ) : (
        <Notice
          icon="lock-closed-outline"
          title="This chart isn't open to you"
          message="It is read by the patient's care team. It may also have been deleted."
        />
      )}
    </Screen>
  );
}
