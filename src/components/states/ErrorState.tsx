import { Button } from '../basics/Button';
import { Notice } from './Notice';

interface ErrorStateProps {
  title?: string;
  message?: string;
  onRetry: () => void;
  /** While the content is being loaded again. */
  retrying?: boolean;
}

/** Takes the place of content that couldn't be loaded. */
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
