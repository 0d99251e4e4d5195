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
  /** Puts the conversation off, or ends that if it is put off already. */
  onSnooze?: () => void;
  /** Archives the conversation. Once it is resolved, this takes the place of putting it off. */
  onArchive?: () => void;
  disabled?: boolean;
  children: ReactNode;
}

/** A conversation by text message that can be swiped, for example to resolve it. */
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
