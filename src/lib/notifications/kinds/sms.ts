/*
 * Turns notifications about texts into toast words and a place to open. The helper openThread
 * picks the inbox or a thread from the channel and the number, and toast builds the words that
 * three of the kinds share.
 */
import { shorten } from '@/lib/text/shorten';

import { kinds, MAX_TEXT_LENGTH, type Opening, type ToastWords } from './kind';

const FIELDS = ['channelTag', 'phoneNumber', 'fromNumber', 'messageText'] as const;
type Text = Partial<Record<(typeof FIELDS)[number], string>>;

// Texts between outside numbers and the firm's channels.
const sms = { category: 'admin', icon: '#', fields: FIELDS, choice: null } as const;

export const smsKinds = kinds({
  sms_inbound: {
    ...sms,
    tier: 'attention',
    // Null from openThread means that the data names no thread, and each caller picks its own
    // fallback: "stay" here, "home" for call-outs and escalations.
    open: (text) => openThread(text) ?? 'stay',
    toast: (text) => toast(text, '💬', text.fromNumber ?? 'Unknown', 'New SMS received'),
  },
  sms_callout: {
    ...sms,
    tier: 'urgent',
    open: (text) => openThread(text) ?? 'home',
    toast: (text) => toast(text, '🚨', 'Shift Callout Detected', 'A shift callout was detected'),
  },
  sms_escalation: {
    ...sms,
    tier: 'urgent',
    open: (text) => openThread(text) ?? 'home',
    toast: (text) => toast(text, '🚨', 'Escalation', 'An escalation was flagged'),
  },
  sms_reminder: { ...sms, tier: 'urgent', open: (text) => openThread(text) ?? 'stay' },
  sms_routing: { ...sms, tier: 'muted', open: 'home' },
});

function openThread({ channelTag, phoneNumber, fromNumber }: Text): Opening | null {
  // An empty phoneNumber counts as missing, so fromNumber steps in.
  const number = phoneNumber || fromNumber;
  if (!channelTag || !number) return null;
  // Texts in the "pending" channel belong to no team yet. They are given to one from the inbox.
  if (channelTag === 'pending') return { screen: 'SmsInbox', params: { showsPending: true } };
  return { screen: 'SmsThread', params: { channelTag, phoneNumber: number } };
}

/**
 * The textless words become the body when messageText is missing or empty. The badge shows the
 * channel in capitals, "ops" as "#OPS", while openThread passes the tag on as it came.
 */
function toast(text: Text, emoji: string, title: string, textless: string): ToastWords {
  const { channelTag, messageText } = text;
  return {
    title,
    body: shorten(messageText || textless, MAX_TEXT_LENGTH),
    icon: { emoji },
    ...(channelTag && { badge: `#${channelTag.toUpperCase()}` }),
  };
}
