import { useEffect, type ReactNode } from 'react';

import { drafts } from '@/services/drafts';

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
  /** What is shown is this record. Once it is gone, so are the drafts of what was written for it. */
  recordId?: string;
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
  recordId,
}: NotLoadedProps) {
  const isNone = !failed && data !== undefined;
  useEffect(() => {
    if (isNone && recordId) void drafts.dropAllOf(recordId);
  }, [isNone, recordId]);

  if (failed) {
    return (
      <ErrorState title={failedTitle} message={failedMessage} onRetry={refresh} retrying={isRefreshing} />
    );
  }
  return isNone ? (empty ?? placeholder) : placeholder;
}
