/*
 * Edits who gets the hourly count by text message and at which hours, and sums the schedule up in
 * a sentence. Each control saves its own column at once, and what it shows comes back through
 * event. hoursOf puts in the default hours for both the steppers and the sentence, so the two
 * cannot disagree. The recipients are stored as bare account ids, so the picker loads the people
 * behind them before it shows or changes the list.
 */
import type { ChatUserSummary } from '@/api/chat/types';
import type { EventSettings } from '@/api/events/settings';
import { searchTextRecipients, textRecipients } from '@/api/events/textRecipients';
import { Column } from '@/components/basics/Box';
import { Text } from '@/components/basics/Text';
import { Stepper } from '@/components/fields/Stepper';
import { PersonChips } from '@/components/people/PersonChips';
import { UserSearchPicker } from '@/components/people/UserSearchPicker';
import { NotLoaded } from '@/components/states/NotLoaded';
import { useLoaded } from '@/contexts/data/useLoaded';
import { formatPhoneNumber } from '@/lib/text/phoneNumber';
import { queries } from '@/services/data/reads';

import type { SettingsPart } from '../EventSettingsScreen';

/** Who gets a text with the number of the event's patients so far, and when. */
export function HourlyCounts({ event, userCanEdit, save }: SettingsPart) {
  const { start, end, interval } = hoursOf(event);
  // A null column becomes an empty list, and empty entries are left out, so they also vanish from
  // the column at the next change.
  const recipients = (event.hourly_count_sms_recipients ?? []).filter(Boolean);
  return (
    <Column padX="md" padY="sm" gap="sm">
      <StaffRecipientPicker
        label="Recipients"
        value={recipients}
        disabled={!userCanEdit}
        onChange={(hourly_count_sms_recipients) => void save({ hourly_count_sms_recipients })}
      />
      <Stepper
        label="Start hour"
        display={hourLabel(start)}
        value={start}
        min={0}
        max={23}
        disabled={!userCanEdit}
        onChange={(hourly_count_sms_start_hour) => void save({ hourly_count_sms_start_hour })}
      />
      <Stepper
        label="End hour"
        display={hourLabel(end)}
        value={end}
        min={0}
        max={23}
        disabled={!userCanEdit}
        onChange={(hourly_count_sms_end_hour) => void save({ hourly_count_sms_end_hour })}
      />
      <Stepper
        label="Every"
        display={interval === 1 ? 'hour' : `${interval} hours`}
        value={interval}
        min={1}
        max={24}
        disabled={!userCanEdit}
        onChange={(hourly_count_sms_interval_hours) => void save({ hourly_count_sms_interval_hours })}
      />
      <Text size="label" color={start > end ? 'alert' : 'textSecondary'}>
        {scheduleSummary(event)}
      </Text>
    </Column>
  );
}

/**
 * Only the columns that the sentence needs, so that scheduleSummary can be called without a whole
 * event.
 */
type Hours = Pick<
  EventSettings,
  'hourly_count_sms_start_hour' | 'hourly_count_sms_end_hour' | 'hourly_count_sms_interval_hours' | 'timeZone'
>;

/**
 * The defaults apply to null alone. An hour of 0 is midnight and must stay, which || would turn
 * into 10. With null, null and 3 the result is 10, 23 and 3.
 */
const hoursOf = (event: Hours) => ({
  start: event.hourly_count_sms_start_hour ?? 10,
  end: event.hourly_count_sms_end_hour ?? 23,
  interval: event.hourly_count_sms_interval_hours ?? 1,
});

/** 0 is 12:00 AM, and 23 is 11:00 PM. */
export const hourLabel = (hour: number) => `${hour % 12 || 12}:00 ${hour < 12 ? 'AM' : 'PM'}`;

export function scheduleSummary(event: Hours): string {
  const { start, end, interval } = hoursOf(event);
  // Equal hours pass: 10 and 10 read as from 10:00 AM to 10:00 AM. HourlyCounts colours the
  // sentence by the same comparison, so change both together.
  if (start > end) return 'Start hour is after end hour — no texts will send until this is fixed.';
  const often = interval === 1 ? 'every hour' : `every ${interval} hours`;
  const zone = event.timeZone ? ` (${event.timeZone})` : '';
  return `Texts ${often} from ${hourLabel(start)} to ${hourLabel(end)}, in the event's time zone${zone}.`;
}

interface StaffRecipientPickerProps {
  label: string;
  /** The recipients' account ids. */
  value: readonly string[];
  /**
   * If true, the people show as plain chips, without the search or a way to remove them.
   */
  disabled: boolean;
  /**
   * Gets the whole new list, not just the id that came or went.
   */
  onChange: (ids: string[]) => void;
}

function StaffRecipientPicker({ label, value, disabled, onChange }: StaffRecipientPickerProps) {
  // Without ids there is nothing to load, so null is passed instead of a query.
  const loaded = useLoaded(value.length > 0 ? textRecipients(value) : null);
  const { data: people } = loaded;
  const known = new Map(people?.map((person) => [person.id as string, person]));
  const shown = value.map((id) => known.get(id) ?? unknownPerson(id));
  // Until the people are there, each of them would show as unknown. An empty list must get past
  // this, as it never has people to wait for. The return stays below the hook, which has to run at
  // every render.
  if (value.length > 0 && !people) return <NotLoaded {...loaded} />;
  function change(chosen: ChatUserSummary[]) {
    const ids = chosen.map(({ id }) => id);
    // Stores the names of the new list ahead, as the search would close while they load.
    queries.setQueryData(textRecipients(ids).name, chosen);
    // Comes after the cache is filled, because the new ids lead to another query at the next
    // render.
    onChange(ids);
  }
  return (
    <Column gap="sm">
      <Text size="label" weight="semiBold">
        {label}
      </Text>
      {disabled ? (
        <PersonChips people={shown} />
      ) : (
        <UserSearchPicker
          selectedUsers={shown}
          search={searchTextRecipients}
          placeholder="Search staff by name…"
          noteOf={({ role, phone }) => [role, phone && formatPhoneNumber(phone)].filter(Boolean).join(' · ')}
          onSelectUser={(person) => change([...shown, person])}
          onRemoveUser={(id) => change(shown.filter((other) => other.id !== id))}
        />
      )}
      {shown.some(({ unreached }) => unreached === 'no phone') && (
        <Text size="label" color="alert">
          ⚠ Recipients with no phone on file won’t receive the text.
        </Text>
      )}
      {shown.some(({ unreached }) => unreached === 'texts off') && (
        <Text size="label" color="alert">
          ⚠ Recipients who have turned off SMS alerts won’t receive the text.
        </Text>
      )}
    </Column>
  );
}

/** Stands for a recipient whose account is gone, so that they can be taken off the list. */
const unknownPerson = (id: string) =>
  ({ id, bubbleUserId: '', displayName: 'Unknown', userLevel: 1, unreached: 'no phone' }) as ChatUserSummary;
