import { kindOf } from '@/lib/notifications/kinds';
import { smsKinds } from '@/lib/notifications/kinds/sms';

import type { AppNotification } from './appNotifications';

const URGENT_TITLES = ['Call Out Alert', 'Escalation Alert'];

type Line = Pick<AppNotification, 'title' | 'category' | 'data'>;

const startsWithOneOf = (title: string, starts: string[]) => starts.some((start) => title.startsWith(start));

/** Whether the notification is about a text that somebody sent to one of the firm's numbers. */
export function isSmsNotification({ title, data: { type = '' } }: Line): boolean {
  return Object.hasOwn(smsKinds, type) || startsWithOneOf(title, [...URGENT_TITLES, 'Pending SMS']);
}

/** Whether the notification belongs to a conversation. All others are alerts, a guardian's own messages too. */
export function isMessageNotification(notification: Line): boolean {
  const { category, data } = notification;
  return (
    isSmsNotification(notification) ||
    data.type === 'chart_chat' ||
    (category === 'chat' && Boolean(data.threadType))
  );
}

export function isAlertNotification(notification: Line): boolean {
  return !isMessageNotification(notification);
}

export function isUrgentNotification({ title, category, data }: Line): boolean {
  return kindOf(data, category)?.tier === 'urgent' || startsWithOneOf(title, URGENT_TITLES);
}

/** Whether the notification is about what a care team writes, to each other or to a guardian. */
export function isChartNotification({ data }: Line): boolean {
  return data.type === 'chart_chat' || ['chart', 'chart_guardian'].includes(data.threadType ?? '');
}
