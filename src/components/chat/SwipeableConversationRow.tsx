import type { ReactNode } from 'react';

import type { ColorValue } from '../basics/useColor';

import { SwipeableRow } from './SwipeableRow';

const RESOLVED = '#3ECF8E';
const WAITING = '#F5A623';

interface SwipeableConversationRowProps {
  backgroundColor: ColorValue;
  isResolved: boolean;
  isSnoozed?: boolean;
  onResolve: () => void;
  onUnresolve: () => void;
  /** Also wakes what sleeps. */
  onSnooze?: () => void;
  /** What is resolved is put away in place of being put off. */
  onArchive?: () => void;
  disabled?: boolean;
  children: ReactNode;
}

/** A conversation by text that is done with, or put off, with one swipe. */
export function SwipeableConversationRow({
  backgroundColor,
  isResolved,
  isSnoozed = false,
  onResolve,
  onUnresolve,
  onSnooze,
  onArchive,
  disabled = false,
  children,
}: SwipeableConversationRowProps) {
  if (disabled) return children;
  return (
    <SwipeableRow
      backgroundColor={backgroundColor}
      rightAction={
        isResolved
          ? { icon: 'arrow-undo', label: 'Unresolve', color: WAITING, onTrigger: onUnresolve }
          : { icon: 'checkmark-circle', label: 'Resolve', color: RESOLVED, onTrigger: onResolve }
      }
      leftAction={
        isResolved && onArchive
          ? { icon: 'archive', label: 'Archive', color: WAITING, onTrigger: onArchive }
          : onSnooze && {
              icon: isSnoozed ? 'notifications' : 'time',
              label: isSnoozed ? 'Unsnooze' : 'Snooze',
              color: WAITING,
              onTrigger: onSnooze,
            }
      }
    >
      {children}
    </SwipeableRow>
  );
}
