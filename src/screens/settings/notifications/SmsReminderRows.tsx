/*
 * Draws the three rows for reminders about texts: mute, snooze and quiet hours. Each gets the
 * whole result of `useSmsReminders`, shows its part of `prefs` and calls one action. They share
 * `isBusy`, so while a change is under way none of them can start another.
 */
import { Icon } from '@/components/basics/Icon';
import { formatTime24 } from '@/lib/time/time24';

import { SettingsRow, SettingsSwitchRow } from '../SettingsRow';
import type { useSmsReminders } from './useSmsReminders';

/**
 * Taken from the hook itself, so a change to what it returns is checked against these rows by the
 * compiler.
 */
type Reminders = ReturnType<typeof useSmsReminders>;

export function MuteRow({ prefs, isBusy, mute }: Reminders) {
  return (
    <SettingsSwitchRow
      icon="chatbubble-ellipses-outline"
      title="Mute SMS Reminders"
      subtitle="Stop unread/unanswered SMS reminder notifications"
      value={prefs.remindersMuted}
      onValueChange={mute}
      disabled={isBusy}
    />
  );
}

/**
 * Snoozing is closed while reminders are muted, as there would be nothing left to snooze. An end
 * time that has passed counts as no snooze, even if it is still stored.
 */
export function SnoozeRow({ prefs, isBusy, snooze }: Reminders) {
  const until = prefs.remindersSnoozedUntil;
  // eslint-disable-next-line react-hooks/purity -- the row is drawn anew with every change of the snooze
  const isSnoozed = until !== null && Date.parse(until) > Date.now();
  return (
    <SettingsRow
      icon="moon-outline"
      title="Snooze SMS for 12 Hours"
      subtitle={isSnoozed ? `Snoozed until ${formatTime24(until)}` : undefined}
      right={isSnoozed ? <Icon name="time-outline" color="alert" /> : <></>}
      disabled={isBusy || prefs.remindersMuted}
      onPress={snooze}
    />
  );
}

export function QuietHoursRow({ prefs, isBusy, keepQuietHours }: Reminders) {
  const { quietHoursEnabled, quietHoursStart, quietHoursEnd } = prefs;
  // Quiet hours are whole hours: 23 and 6 become "23:00 – 06:00", a span that runs past midnight.
  const hour = (value: number) => `${String(value).padStart(2, '0')}:00`;
  return (
    <SettingsSwitchRow
      icon="bed-outline"
      title="Quiet Hours"
      subtitle={
        quietHoursEnabled
          ? `${hour(quietHoursStart)} – ${hour(quietHoursEnd)} · Callouts still come through`
          : 'Suppress non-urgent reminders overnight'
      }
      value={quietHoursEnabled}
      onValueChange={keepQuietHours}
      disabled={isBusy}
    />
  );
}
