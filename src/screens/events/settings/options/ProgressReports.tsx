/*
 * Edits the addresses that get the event's reports and leads to the screen with their schedules.
 * Stored recipients pass through parseRecipients to become plain addresses, and each change writes
 * the whole list back as objects with an email.
 */
import { useNavigation } from '@react-navigation/native';

import { parseRecipients } from '@/api/events/settings';
import { Column } from '@/components/basics/Box';
import { TextButton } from '@/components/basics/TextButton';
import { RecipientList } from '@/components/fields/RecipientList';
import { ListRow } from '@/components/lists/ListRow';
import { spacing } from '@/theme/tokens';

import type { SettingsPart } from '../EventSettingsScreen';

/** Who gets the event's reports, and the way to their schedules. */
export function ProgressReports({ event, userCanEdit, save }: SettingsPart) {
  const { navigate } = useNavigation();
  const recipients = parseRecipients(event.progress_report_recipients);
  // Compared letter by letter. If the venue has two addresses and one is already a recipient, one
  // is left, and the button reads (1).
  const missing = event.venueRecipients.filter((address) => !recipients.includes(address));
  // Hands back the result of save, so that RecipientList can follow how it went.
  const change = (addresses: readonly string[]) =>
    save({ progress_report_recipients: addresses.map((email) => ({ email })) });
  return (
    <Column padY="sm">
      <Column padX="md" gap="xs">
        <RecipientList label="Recipients" value={recipients} disabled={!userCanEdit} onChange={change} />
        {userCanEdit && missing.length > 0 && (
          <TextButton
            size="label"
            label={`+ Use venue defaults (${missing.length})`}
            onPress={() => void change([...recipients, ...missing])}
          />
        )}
      </Column>
      <Column style={{ marginTop: spacing.xs }}>
        <ListRow
          icon="calendar-outline"
          title="Manage schedules"
          subtitle="Define when reports fire (e.g. 8 AM & 8 PM daily)."
          onPress={() =>
            navigate('ProgressReportSchedules', {
              eventId: event.id,
              eventName: event.event_name ?? '',
              canEdit: userCanEdit,
            })
          }
        />
      </Column>
    </Column>
  );
}
