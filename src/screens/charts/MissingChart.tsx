import type { ReactNode } from 'react';

import { ErrorState } from '@/components/states/ErrorState';
import { LoadingState } from '@/components/states/LoadingState';
import { Notice } from '@/components/states/Notice';
import { useChart } from '@/contexts/charts/ChartProvider';

/** Shows in place of a chart that isn't loaded. The children only show if the user can't open the chart. */
export function MissingChart({ children }: { children?: ReactNode }) {
  const { isLoading, failed, isRefreshing, refresh } = useChart();
  if (isLoading) return <LoadingState label="Loading chart" />;
  if (failed) return <ErrorState retrying={isRefreshing} onRetry={refresh} />;
  return (
    <Notice
      icon="lock-closed-outline"
      title="You can't open this chart"
      message="It is for the patient's care team, or it has been deleted."
    >
      {children}
    </Notice>
  );
}
