/*
 * Fixed tables for showing and editing admin groups: the switches, each bound to one flag of a
 * group, and the roles, plus the wording of a member count. They hold display data only and read
 * no group themselves.
 */
import type { AdminGroupFlags, AdminGroupRole } from '@/api/adminGroups';
import type { IconName } from '@/components/basics/Icon';
import type { ColorValue } from '@/components/basics/useColor';
import { countOf } from '@/lib/text/countOf';

interface GroupSwitch {
  /**
   * Typed by the keys of the API's flags, so an entry whose flag is renamed there stops compiling
   * here.
   */
  flag: keyof AdminGroupFlags;
  /** Shown on a group's card while the switch is on. */
  badge?: string;
  title: string;
  hint: string;
  color: ColorValue;
}

/** What a group can take part in. */
export const GROUP_SWITCHES: readonly GroupSwitch[] = [
  {
    flag: 'smsActive',
    badge: 'SMS',
    title: 'SMS Channel',
    hint: "Receive SMS in this group's channel",
    color: 'success',
  },
  {
    flag: 'callsActive',
    badge: 'Calls',
    title: 'Receive Calls',
    hint: 'Route inbound calls to this group',
    color: '#3B82F6',
  },
  {
    flag: 'briefingActive',
    badge: 'Briefing',
    title: 'Daily Briefing',
    hint: 'Members receive the daily briefing',
    color: '#8B5CF6',
  },
  {
    flag: 'escalationActive',
    title: 'Escalation Alerts',
    hint: 'Members receive SMS escalation alerts',
    color: 'destructive',
  },
];

/**
 * The value is what the API's role type accepts, while label, icon and color only affect how the
 * role looks. The array runs from admin down to member.
 */
export const ROLE_OPTIONS: readonly {
  value: AdminGroupRole;
  label: string;
  icon: IconName;
  color: ColorValue;
}[] = [
  { value: 'admin', label: 'Admin', icon: 'shield-checkmark', color: 'accent' },
  { value: 'moderator', label: 'Moderator', icon: 'shield-half', color: 'alert' },
  { value: 'member', label: 'Member', icon: 'person', color: 'textMuted' },
];

export const membersText = (count: number): string => countOf(count, 'member');
