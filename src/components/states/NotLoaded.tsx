import type { ReactNode } from 'react';

import { ErrorState } from './ErrorState';
import { LoadingState } from './LoadingState';

export interface NotLoadedProps {
  /** This and the next three are what `useLoaded` gives. */
  data?: unknown;
  failed: boolean;
  isRefreshing?: boolean;
  refresh: () => void;
  /** In place of the general words about what failed and the connection. */
  failedTitle?: string;
  failedMessage?: string;
  /** Until there is an answer. */
  placeholder?: ReactNode;
  /** Where the answer is that there is nothing. */
  empty?: ReactNode;
}

/** In the place of what can't be shown: `task.data ? <Task … /> : <NotLoaded {...task} />`. */
export function NotLoaded({
  data,
  failed,
  isRefreshing,
  refresh,
  failedTitle,
  failedMessage,
  placeholder = <LoadingState />,
  empty,
}: NotLoadedProps) {
  if (failed) {
    return (
      <ErrorState title={failedTitle} message={failedMessage} onRetry={refresh} retrying={isRefreshing} />
    );
  }
  return data === undefined ? placeholder : (empty ?? placeholder);
}
