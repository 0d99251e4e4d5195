import type { ReactNode } from 'react';

import { ErrorState } from './ErrorState';
import { LoadingState } from './LoadingState';

export interface NotLoadedProps {
  /** This and the next three properties are what `useLoaded` returns. */
  data?: unknown;
  failed: boolean;
  isRefreshing?: boolean;
  refresh: () => void;
  /** These texts replace the general ones about what failed and the connection. */
  failedTitle?: string;
  failedMessage?: string;
  /** Shown while the content loads. */
  placeholder?: ReactNode;
  /** Shown when the server has answered that there is nothing. */
  empty?: ReactNode;
}

/** Takes the place of content that can't be shown: `task.data ? <Task … /> : <NotLoaded {...task} />`. */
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
