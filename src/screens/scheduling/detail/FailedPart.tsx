import { TextButton } from '@/components/basics/TextButton';
import { ErrorBanner } from '@/components/states/ErrorBanner';
import type { Loaded } from '@/contexts/data/useLoaded';

interface FailedPartProps extends Pick<Loaded<unknown>, 'isRefreshing' | 'refresh'> {
  message: string;
}

/** In the place of one part of the page, while the others show. */
export function FailedPart({ message, isRefreshing, refresh }: FailedPartProps) {
  return (
    <ErrorBanner message={message}>
      <TextButton label="Try again" disabled={isRefreshing} onPress={refresh} />
    </ErrorBanner>
  );
}
