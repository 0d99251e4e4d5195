import { ErrorState } from '@/components/states/ErrorState';
import { LoadingState } from '@/components/states/LoadingState';
import { Notice } from '@/components/states/Notice';
import { useRefresh } from '@/contexts/data/useRefresh';
import type { useOneShift } from '@/contexts/shifts/useOneShift';

/** Shows in place of a shift that is still being loaded, failed to load or doesn't exist. */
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
