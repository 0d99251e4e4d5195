import type { ReactNode } from 'react';

import type { ChatMessage } from '@/api/chat/types';
import type { ColorValue } from '@/components/basics/useColor';

export interface MessageLayoutProps {
  message: ChatMessage;
  isOwnMessage: boolean;
  isFirstInGroup: boolean;
  isLastInGroup: boolean;
  /** What comes with the message's text, such as files and reactions. */
  children: ReactNode;
}

interface Delivery {
  label: string;
  color: ColorValue;
}

/** What the sender reads under a message that the server doesn't have yet. Null once it has the message. */
export function deliveryOf({ localDeliveryStatus = 'synced' }: ChatMessage): Delivery | null {
  if (localDeliveryStatus === 'synced') return null;
  if (localDeliveryStatus === 'sending') return { label: 'Sending...', color: 'textMuted' };
  if (localDeliveryStatus === 'queued') return { label: 'Queued (offline)', color: 'textMuted' };
  return { label: 'Failed to send', color: 'destructive' };
}

/** What the chat puts in the place of a text that was deleted. */
export const isDeletedText = (text: string) => text === 'Message deleted';
