import type { AppNotification } from './appNotifications';

const SMS_TYPES: ReadonlySet<string> = new Set([
  'sms_inbound',
  'sms_callout',
  'sms_escalation',
  'sms_routing',
  'sms_reminder',
]);
const URGENT_TYPES: ReadonlySet<string> = new Set(['sms_reminder', 'sms_callout', 'sms_escalation']);
const URGENT_TITLES = ['Call Out Alert', 'Escalation Alert'];

type Kind = Pick<AppNotification, 'title' | 'category' | 'data'>;

const startsWithOneOf = (title: string, starts: string[]) => starts.some((start) => title.startsWith(start));

/** About a text that somebody sent to one of the firm's numbers. */
export function isSmsNotification({ title, data: { type = '' } }: Kind): boolean {
  return SMS_TYPES.has(type) || startsWithOneOf(title, [...URGENT_TITLES, 'Pending SMS']);
}

/** Somebody wrote; everything else is an alert. */
export function isMessageNotification(notification: Kind): boolean {
  const { category, data } = notification;
  return (
    isSmsNotification(notification) ||
    data.type === 'chart_chat' ||
    (category === 'chat' && Boolean(data.threadType))
  );
}

export function isAlertNotification(notification: Kind): boolean {
  return !isMessageNotification(notification);
}

export function isUrgentNotification({ title, data: { type = '' } }: Kind): boolean {
  return URGENT_TYPES.has(type) || startsWithOneOf(title, URGENT_TITLES);
}

/** Written about a patient, by the care team or a guardian. */
export function isChartNotification({ data }: Kind): boolean {
  return data.type === 'chart_chat' || ['chart', 'chart_guardian'].includes(data.threadType ?? '');
}
