import { Button } from '../basics/Button';
import { Notice } from './Notice';

interface ErrorStateProps {
  title?: string;
  message?: string;
  onRetry: () => void;
  /** While it is being tried again. */
  retrying?: boolean;
}

/** Content that could not be loaded. */
export function ErrorState({
  title = "This didn't load",
  message = 'Check your connection and try again.',
  onRetry,
  retrying,
}: ErrorStateProps) {
  return (
    <Notice icon="cloud-offline-outline" color="destructive" title={title} message={message}>
      <Button kind="secondary" icon="refresh" label="Try again" onPress={onRetry} busy={retrying} />
    </Notice>
  );
}
