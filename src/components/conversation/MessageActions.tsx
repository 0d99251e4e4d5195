import type { MessageActionsProps } from './types';

export function MessageActions(_: MessageActionsProps) {
  return null;
}
