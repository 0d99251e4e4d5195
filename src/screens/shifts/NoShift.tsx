import { ErrorState } from '@/components/states/ErrorState';
import { LoadingState } from '@/components/states/LoadingState';
import { Notice } from '@/components/states/Notice';
import { useRefresh } from '@/contexts/data/useRefresh';
import type { useOneShift } from '@/contexts/shifts/useOneShift';

/** In the place of a shift that isn't there, or not yet. */
export function NoShift({
  isLoading,
  failed,
  refresh,
}: Pick<ReturnType<typeof useOneShift>, 'isLoading' | 'failed' | 'refresh'>) {
  const retry = useRefresh(refresh);
  if (isLoading) return <LoadingState />;
  if (failed) return <ErrorState onRetry={retry.refresh} retrying={retry.isRefreshing} />;
  return <Notice icon="calendar-outline" title="Shift not found." />;
}
