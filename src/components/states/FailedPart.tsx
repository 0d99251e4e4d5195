import { TextButton } from '../basics/TextButton';
import { ErrorBanner } from './ErrorBanner';

interface FailedPartProps {
  message: string;
  isRefreshing?: boolean;
  refresh: () => void;
}

/** In the place of one part of the page, while the others show. */
export function FailedPart({ message, isRefreshing, refresh }: FailedPartProps) {
  return (
    <ErrorBanner message={message}>
      <TextButton label="Try again" disabled={isRefreshing} onPress={refresh} />
    </ErrorBanner>
  );
}
