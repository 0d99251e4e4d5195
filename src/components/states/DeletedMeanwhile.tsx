import { ErrorBanner } from './ErrorBanner';

/** At a form whose record is gone, as long as there is something typed that would be lost. */
export function DeletedMeanwhile() {
  return (
    <ErrorBanner message="This was deleted, or you no longer have access, so it can't be saved. Copy what you still need." />
  );
}
