interface ActionsHandleProps {
  /** While a mouse is over the message. */
  visible: boolean;
  side: 'left' | 'right';
  onPress: () => void;
}

/** Phones need no button for a message's actions: a long press opens them, which screen readers offer too. */
export function ActionsHandle(_: ActionsHandleProps) {
  return null;
}
