import { ErrorBanner } from './ErrorBanner';

/** Shown in a form whose record has been deleted, as long as it holds typed text that would be lost. */
export function DeletedMeanwhile() {
  return (
    <ErrorBanner message="This was deleted, or you no longer have access, so it can't be saved. Copy what you still need." />
  );
}
