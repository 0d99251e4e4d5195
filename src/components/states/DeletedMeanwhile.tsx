import { ErrorBanner } from './ErrorBanner';

/** At a form whose record is gone, as long as there is something typed that would be lost. */
export function DeletedMeanwhile() {
  return (
    <ErrorBanner message="Somebody has deleted this, or you may no longer see it, so it can't be saved. Copy what you still need." />
  );
}
