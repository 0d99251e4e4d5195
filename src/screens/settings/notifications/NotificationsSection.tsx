/*
 * Shows what the user is notified of and saves each choice as it is made. `Section` loads the
 * settings for the account, and `Choices` takes over once they are there, handing them to two
 * hooks: one for the preferences and one for the text reminders. Most rows are described by the
 * tables `CHOICES`, `TOGGLES` and `OUTCOMES` and drawn by a shared row component. A row sends just
 * the key it changes, so choices made elsewhere in the meantime aren't overwritten.
 */
import type { ShiftOutcome } from '@sentrova/api';

import type { NotificationPrefs } from '@/api/notifications/preferences';
import { notificationSettings, type NotificationSettings } from '@/api/notifications/reads';
import type { IconName } from '@/components/basics/Icon';
import { RowGroup } from '@/components/lists/RowGroup';
import { NotLoaded } from '@/components/states/NotLoaded';
import { useLoaded } from '@/contexts/data/useLoaded';
import type { AccountId } from '@/lib/ids';
import { showAlert } from '@/services/alert';
import { askFirst } from '@/services/ask';

import { SettingsRow, SettingsSwitchRow } from '../SettingsRow';
import { OutcomeRow } from './OutcomeRow';
import { MuteRow, QuietHoursRow, SnoozeRow } from './SmsReminderRows';
import { useNotificationPrefs, type SavePrefs } from './useNotificationPrefs';
import { useSmsReminders } from './useSmsReminders';

/**
 * Both limits include the level itself. A user of level 3 or 4 gets quiet hours but neither mute
 * nor snooze, which start at 5.
 */
const QUIET_HOURS_LEVEL = 3;
const SMS_REMINDER_LEVEL = 5;

interface NotificationsSectionProps {
  /** The signed-in user's account id. */
  userId: AccountId | null | undefined;
  userLevel: number;
}

/** The settings for what the user is notified of, and how. */
export function NotificationsSection({ userId, userLevel }: NotificationsSectionProps) {
  // The key builds the section anew when the account changes, so no loaded settings or unsaved
  // state pass from one user to the next. Without an id nothing is drawn.
  return userId ? <Section key={userId} userId={userId} userLevel={userLevel} /> : null;
}

function Section({ userId, userLevel }: { userId: AccountId; userLevel: number }) {
  const settings = useLoaded(notificationSettings(userId, userLevel));
  // Data comes first: while there is some, the rows stay, whatever else the loader reports.
  // `NotLoaded` covers the time before that and a failed load with its retry.
  if (settings.data) return <Choices {...settings.data} userId={userId} userLevel={userLevel} />;
  return (
    <RowGroup title="NOTIFICATIONS">
      <NotLoaded {...settings} />
    </RowGroup>
  );
}

interface ChoicesProps extends NotificationSettings {
  userId: AccountId;
  userLevel: number;
}

/** The rows with the user's preferences. They show only once these are loaded. */
function Choices({ userId, userLevel, visibility, ...stored }: ChoicesProps) {
  // Both hooks start from loaded values, which is why they are called here and not in `Section`,
  // where the data may still be missing.
  const { prefs, save } = useNotificationPrefs(stored.prefs);
  const reminders = useSmsReminders(userId, stored.smsReminders);
  const row = { prefs, save };
  // An outcome row reports one medium, so a tap on email for a declined bid saves `{ channels: {
  // declined: { email: true } } }`. The other media and outcomes aren't in the call and keep their
  // stored values.
  return (
    <RowGroup title="NOTIFICATIONS">
      <ChoiceRow {...row} {...CHOICES.openShifts} />
      <ToggleRow {...row} {...TOGGLES.email} />
      <ChoiceRow {...row} {...CHOICES.directMessages} />
      <ChoiceRow {...row} {...CHOICES.channels} />
      {OUTCOMES.map(({ outcome, ...words }) => (
        <OutcomeRow
          key={outcome}
          {...words}
          value={prefs.channels[outcome]}
          onChange={(media) => save({ channels: { [outcome]: media } })}
        />
      ))}
      {visibility.showDailyBriefing && <ToggleRow {...row} {...TOGGLES.briefing} />}
      {visibility.showVoicemail && <ToggleRow {...row} {...TOGGLES.voicemail} />}
      <ToggleRow {...row} {...TOGGLES.feedback} />
      <StrangersRow {...row} />
      {visibility.showCalloutOptIn && <ToggleRow {...row} {...TOGGLES.callouts} />}
      {userLevel >= SMS_REMINDER_LEVEL && <MuteRow {...reminders} />}
      {userLevel >= SMS_REMINDER_LEVEL && <SnoozeRow {...reminders} />}
      {userLevel >= QUIET_HOURS_LEVEL && <QuietHoursRow {...reminders} />}
    </RowGroup>
  );
}

interface Saved {
  prefs: NotificationPrefs;
  save: SavePrefs;
}

/** The preferences that are a single word. */
type PrefKey = Exclude<keyof NotificationPrefs, 'channels'>;

/**
 * Describes a row that opens an alert with several answers. `question` and `explanation` are the
 * words of that alert, `title` and `subtitle` those of the row.
 */
interface Choice {
  name: PrefKey;
  icon: IconName;
  title: string;
  subtitle?: string;
  question: string;
  explanation: string;
  /**
   * Maps each stored value to the words shown for it. Its order is the order of the buttons.
   */
  options: Record<string, string>;
}

/**
 * `satisfies` checks each entry but keeps the exact keys, so a misspelled `CHOICES.openShift`
 * fails to compile. The keys are just names for the code; `name` is what gets stored.
 */
const CHOICES = {
  openShifts: {
    name: 'open_shift_alerts',
    icon: 'briefcase-outline',
    title: 'Open Shifts',
    subtitle: 'When new shift opportunities become available',
    question: 'Open Shift Notifications',
    explanation: 'Choose how often you hear about new shift opportunities.',
    options: { instant: 'Instant', hourly_digest: 'Hourly Digest', off: 'Off' },
  },
  directMessages: {
    name: 'dm_alerts',
    icon: 'chatbubble-outline',
    title: 'Direct Messages',
    subtitle: 'Always on while checked in to a shift',
    question: 'Direct Messages',
    explanation: 'While checked in to a shift, DMs are always delivered to ensure critical info reaches you.',
    options: { instant: 'Instant', off: 'Off' },
  },
  channels: {
    name: 'channel_alerts',
    icon: 'people-outline',
    title: 'Channels & Groups',
    question: 'Channel Notifications',
    explanation:
      'Choose how you hear about channel and group messages. Per-thread mute settings still take precedence.',
    options: { instant: 'Instant', mentions_only: 'Mentions Only', off: 'Off' },
  },
} satisfies Record<string, Choice>;

function ChoiceRow({ prefs, save, ...choice }: Saved & Choice) {
  const { name, icon, title, subtitle, question, explanation, options } = choice;
  // Turns the options into buttons and adds Cancel at the end. For open shifts, "Hourly Digest"
  // saves `{ open_shift_alerts: 'hourly_digest' }`. Cancel has no `onPress`, so it leaves the
  // preference as it is.
  function choose() {
    const buttons = Object.entries(options).map(([value, text]) => ({
      text,
      onPress: () => save({ [name]: value }),
    }));
    showAlert(question, explanation, [...buttons, { text: 'Cancel', style: 'cancel' }]);
  }
  // A stored value without a matching option is shown as "Off", though the stored value itself
  // stays unchanged until the user picks one.
  return (
    <SettingsRow
      icon={icon}
      title={title}
      subtitle={subtitle}
      value={options[prefs[name]] ?? 'Off'}
      onPress={choose}
    />
  );
}

/**
 * Describes a preference with two states. Off is stored as 'off' for each of them, and `on` is
 * needed only where the other state isn't 'on'.
 */
interface Toggle {
  name: PrefKey;
  icon: IconName;
  title: string;
  subtitle?: string;
  /** The value that is stored while the switch is on. */
  on?: string;
}

/**
 * Email is the one toggle here with its own `on` value: it is stored as 'instant' or 'off', the
 * others as 'on' or 'off'.
 */
const TOGGLES = {
  email: {
    name: 'email_shift_alerts',
    icon: 'mail-outline',
    title: 'Email me too',
    subtitle: 'Send an email backup of new-shift pushes',
    on: 'instant',
  },
  briefing: { name: 'daily_briefing_alerts', icon: 'sunny-outline', title: 'Daily Briefing' },
  voicemail: {
    name: 'voicemail_alerts',
    icon: 'call-outline',
    title: 'Voicemail',
    subtitle: 'When a voicemail is left in a group you route',
  },
  feedback: {
    name: 'event_feedback_alerts',
    icon: 'clipboard-outline',
    title: 'Event Feedback Reminders',
    subtitle: 'Reminders to complete after-event surveys',
  },
  callouts: {
    name: 'callout_alerts_optin',
    icon: 'warning-outline',
    title: 'Call-Out Detection Alerts',
    subtitle: 'Get notified when AI detects a possible shift call-out in inbound SMS',
  },
} satisfies Record<string, Toggle>;

/**
 * The switch is on only if the stored value equals `on` exactly. For email that means 'instant',
 * so a stored 'on' would show as off.
 */
function ToggleRow({ prefs, save, name, on = 'on', ...words }: Saved & Toggle) {
  return (
    <SettingsSwitchRow
      {...words}
      value={prefs[name] === on}
      onValueChange={(isOn) => save({ [name]: isOn ? on : 'off' })}
    />
  );
}

/**
 * The array sets the order of the rows. `outcome` is the key under `channels` in the preferences,
 * so it must match the stored name.
 */
const OUTCOMES: { outcome: ShiftOutcome; icon: IconName; title: string; subtitle: string }[] = [
  {
    outcome: 'assigned',
    icon: 'checkmark-circle-outline',
    title: 'Assigned to a shift',
    subtitle: 'When you get a shift you bid on (or a scheduler assigns you)',
  },
  {
    outcome: 'not_selected',
    icon: 'close-circle-outline',
    title: 'Not selected',
    subtitle: 'When a shift you bid on goes to someone else',
  },
  {
    outcome: 'declined',
    icon: 'remove-circle-outline',
    title: 'Bid declined',
    subtitle: 'When a scheduler removes your bid from the pool',
  },
  {
    outcome: 'rescheduled',
    icon: 'time-outline',
    title: 'Shift rescheduled',
    subtitle: 'When a shift you bid on changes time',
  },
];

/** Whether people may write to the user without their code or id. Turning this on asks first. */
function StrangersRow({ prefs, save }: Saved) {
  const areAllowed = prefs.allow_unsolicited_dms === 'on';
  // Turning this off is saved at once, since it only narrows who can write. Turning it on saves
  // nothing until the user confirms, and the switch stays off because its value comes from the
  // preferences.
  function change(allow: boolean) {
    if (!allow) return void save({ allow_unsolicited_dms: 'off' });
    askFirst(
      'Allow anyone to message you?',
      "Without the DM blocker, anyone using Sentrova can message you directly without scanning your QR code or entering your 8-character ID. We don't recommend this.",
      { yes: 'Allow Anyone', isDestructive: true, then: () => save({ allow_unsolicited_dms: 'on' }) },
    );
  }
  return (
    <SettingsSwitchRow
      icon="lock-open-outline"
      title="Allow anyone to DM me"
      subtitle={
        areAllowed
          ? 'Anyone using Sentrova can message you directly.'
          : 'People need your QR code or 8-character ID (in your Digital ID) to message you.'
      }
      value={areAllowed}
      onValueChange={change}
    />
  );
}
