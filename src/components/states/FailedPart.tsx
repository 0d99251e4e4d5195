import { TextButton } from '../basics/TextButton';
import { ErrorBanner } from './ErrorBanner';

interface FailedPartProps {
  message: string;
  isRefreshing?: boolean;
  refresh: () => void;
}

/** Takes the place of one part of a page that couldn't be loaded, while the other parts show. */
export function FailedPart({ message, isRefreshing, refresh }: FailedPartProps) {
  return (
    <ErrorBanner message={message}>
      <TextButton label="Try again" disabled={isRefreshing} onPress={refresh} />
    </ErrorBanner>
  );
}
