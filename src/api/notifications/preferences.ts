import { DEFAULT_MEDIA, type ShiftOutcome } from '@sentrova/api';

import type { AccountId } from '@/lib/ids';
import { sendInTurn } from '@/services/unsent/lostAnswer';
import { getDataClient } from '@/services/supabaseData';

export type Medium = 'in_app' | 'push' | 'email';
export type ChannelPrefs = Record<ShiftOutcome, Record<Medium, boolean>>;

export type NotificationPrefs = {
  open_shift_alerts: string;
  email_shift_alerts: string;
  dm_alerts: string;
  channel_alerts: string;
  shift_assignment_alerts: string;
  daily_briefing_alerts: string;
  voicemail_alerts: string;
  event_feedback_alerts: string;
  /** Read by the chat: whether strangers may write first. */
  allow_unsolicited_dms: string;
  callout_alerts_optin: string;
  email_assignment_alerts: string;
  channels: ChannelPrefs;
};

export const DEFAULT_NOTIFICATION_PREFS: NotificationPrefs = {
  open_shift_alerts: 'instant',
  email_shift_alerts: 'instant',
  dm_alerts: 'instant',
  channel_alerts: 'mentions_only',
  shift_assignment_alerts: 'on',
  daily_briefing_alerts: 'on',
  voicemail_alerts: 'on',
  event_feedback_alerts: 'on',
  allow_unsolicited_dms: 'off',
  callout_alerts_optin: 'off',
  email_assignment_alerts: 'instant',
  channels: DEFAULT_MEDIA,
};

/** Only what changes: one medium of one outcome, for example. */
export type PrefChanges = Partial<Omit<NotificationPrefs, 'channels'>> & {
  channels?: Partial<Record<ShiftOutcome, Partial<Record<Medium, boolean>>>>;
};

/** Lays what is stored over the defaults. Shift outcomes that the app doesn't know are dropped. */
export const normalizePrefs = (stored: unknown) => withPrefs(DEFAULT_NOTIFICATION_PREFS, stored);

export function withPrefs(prefs: NotificationPrefs, changes: unknown): NotificationPrefs {
  const changed = recordOf(changes);
  const media = recordOf(changed.channels);
  const channels = Object.entries(prefs.channels).map(([outcome, held]) => [
    outcome,
    { ...held, ...recordOf(media[outcome]) },
  ]);
  return { ...prefs, ...changed, channels: Object.fromEntries(channels) as ChannelPrefs };
}

function recordOf(value: unknown): Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value) ? { ...value } : {};
}

export async function fetchNotificationPrefs(userId: AccountId): Promise<NotificationPrefs> {
  const { data, error } = await getDataClient()
    .from('users')
    .select('notification_prefs')
    .eq('auth_user_id', userId)
    .limit(1)
    .maybeSingle();
  if (error) throw error;
  return normalizePrefs(data?.notification_prefs);
}

/** Stores only these choices, and returns all that are stored. */
export async function updateNotificationPrefs(changes: PrefChanges): Promise<NotificationPrefs> {
  return sendInTurn('notification preferences', async () => {
    const { data, error } = await getDataClient().rpc('update_my_notification_prefs', { p_prefs: changes });
    if (error) throw new Error(`Failed to update notification prefs: ${error.message}`);
    return normalizePrefs(data);
  });
}

/** Which choices mean something to this user. */
export interface NotificationVisibility {
  showDailyBriefing: boolean;
  showVoicemail: boolean;
  showCalloutOptIn: boolean;
}

const CALLOUT_LEVEL = 6;

export async function fetchNotificationVisibility(
  userId: AccountId,
  level: number,
): Promise<NotificationVisibility> {
  const { data, error } = await getDataClient()
    .from('admin_group_members')
    .select('admin_groups!inner(briefing_active, calls_active)')
    .eq('user_id', userId);
  if (error) throw error;
  const groups = data.map((membership) => membership.admin_groups);
  return {
    showDailyBriefing: groups.some((group) => group.briefing_active),
    showVoicemail: groups.some((group) => group.calls_active),
    showCalloutOptIn: level >= CALLOUT_LEVEL,
  };
}
