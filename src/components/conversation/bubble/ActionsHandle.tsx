interface ActionsHandleProps {
  /** While a mouse is over the message. */
  visible: boolean;
  side: 'left' | 'right';
  onPress: () => void;
}

/** A phone has the long press, and offers it to screen readers by itself. */
export function ActionsHandle(_: ActionsHandleProps) {
  return null;
}
