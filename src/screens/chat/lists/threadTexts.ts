import { formatRelativeTime } from '@/api/chat/relativeTime';
import type { ChatThread } from '@/api/chat/types';
import type { IconName } from '@/components/basics/Icon';
import type { ColorValue } from '@/components/basics/useColor';
import { colors } from '@/theme/tokens';

/** A care team's thread is named after its patient: "JD 34M". If a minor's guardian reads it, the title must say so. */
export function titleOf({
  name,
  chartPatientInitials,
  chartPatientAge,
  chartPatientSex,
  isWithGuardian,
}: ChatThread): string {
  if (!chartPatientInitials) return name;
  if (isWithGuardian) return `Guardian of ${chartPatientInitials}`;
  const age = chartPatientAge === undefined ? '' : ` ${chartPatientAge}`;
  return chartPatientInitials + age + (chartPatientSex?.[0] ?? '').toUpperCase();
}

/** The last message, in groups and channels with its writer's name. */
export function previewOf({ type, lastMessage, lastSenderName }: ChatThread): string {
  return type !== 'dms' && lastSenderName ? `${lastSenderName}: ${lastMessage}` : lastMessage;
}

/** What a screen reader says for a conversation in a list. */
export function spokenOf(thread: ChatThread): string {
  const { unreadCount, lastMessageAt } = thread;
  const news = unreadCount > 0 && `${unreadCount} unread`;
  const said = [kindMarkOf(thread)?.label, news, previewOf(thread), formatRelativeTime(lastMessageAt)];
  return [titleOf(thread), ...said.filter(Boolean)].join(', ');
}

export interface KindMark {
  label: string;
  icon: IconName;
  tone: ColorValue;
}

const MARKS_OF_CHANNELS: Record<string, KindMark> = {
  venue: { label: 'Venue', icon: 'business', tone: 'alert' },
  emergency: { label: 'Emergency', icon: 'warning', tone: 'destructive' },
  private: { label: 'Private', icon: 'lock-closed', tone: 'textMuted' },
};

export function kindMarkOf(thread: ChatThread): KindMark | undefined {
  const { type, chartId, eventId, channelType, isWithGuardian } = thread;
  if (isWithGuardian) return undefined;
  if (chartId) return { label: 'Care Team', icon: 'medkit', tone: colors.hvRed };
  if (eventId)
    return type === 'events' ? { label: 'Event Chat', icon: 'calendar', tone: colors.hvBlue } : undefined;
  return MARKS_OF_CHANNELS[channelType ?? ''];
}
