import type { ReactNode } from 'react';

import { ErrorState } from '@/components/states/ErrorState';
import { LoadingState } from '@/components/states/LoadingState';
import { Notice } from '@/components/states/Notice';
import { useChart } from '@/contexts/charts/ChartProvider';

/** In the place of a chart that isn't there. The children lead on for whom it isn't open. */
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
