import { ErrorBanner } from './ErrorBanner';

/** At a form whose record somebody has deleted, as long as there is something typed that would be lost. */
export function DeletedMeanwhile() {
  return (
    <ErrorBanner message="Somebody has deleted this meanwhile, so it can't be saved. Copy what you still need." />
  );
}
