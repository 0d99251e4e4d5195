import { useEffect, useState } from 'react';

import { adminClockInProvider } from '@/api/shifts/actions';
import { manualTimesProblem } from '@/api/shifts/manualClockIn';
import { Column, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Icon, type IconName } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { DateTimeRow } from '@/components/editors/DateTimeRow';
import { TextEditorRow } from '@/components/editors/TextEditorRow';
import { useLeaveGuard } from '@/components/forms/useLeaveGuard';
import { RowGroup } from '@/components/lists/RowGroup';
import { SwitchRow } from '@/components/lists/SwitchRow';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { Section } from '@/components/basics/SectionTitle';
import type { ScreenProps } from '@/lib/navigation/routes';
import { formatDateTime24WithTz } from '@/lib/time/time24';
import { shortZoneNameAt } from '@/lib/time/zoneTime';
import { showAlert } from '@/services/alert';
import { changed } from '@/services/data/reads';

import type { ShiftRoutes } from '../routes';

/** Records after the fact when somebody else's work began, and perhaps ended. */
export function ManualClockInScreen({
  route: { params },
  navigation,
}: ScreenProps<ShiftRoutes, 'ManualClockIn'>) {
  const { shiftId, providerName, eventName, scheduledStart } = params;
  const timeZone = params.timeZone || undefined;
  const [clockIn, setClockIn] = useState<string | null>(null);
  const [clockOut, setClockOut] = useState<string | null>(null);
  const [hasClockOut, setHasClockOut] = useState(false);
  const [note, setNote] = useState('');
  const [isSaving, setSaving] = useState(false);
  const leave = useLeaveGuard(clockIn !== null || clockOut !== null || note !== '');

  useEffect(() => {
    if (!shiftId) navigation.goBack();
  }, [shiftId, navigation]);

  const shown = (time: string | null) => time && formatDateTime24WithTz(time, timeZone);

  async function save() {
    if (isSaving) return;
    const problem = manualTimesProblem({ clockIn, clockOut: hasClockOut ? clockOut : undefined });
    if (problem || !clockIn) return showAlert(...problem!);
    setSaving(true);
    const result = await adminClockInProvider(shiftId, clockIn, {
      clockOutTimeIso: hasClockOut ? clockOut : null,
      note: note.trim() || null,
      timeZone: params.timeZone,
    });
    setSaving(false);
    if (result.success) {
      changed('shifts');
      changed('timesheets');
      showAlert('Provider clocked in', `${providerName || 'The provider'} is now clocked in.`, [
        { text: 'OK', onPress: () => leave(navigation.goBack) },
      ]);
    } else if (result.errorCode === 'unreachable') {
      showAlert('Clock-in failed', 'Unable to reach the server. Check your connection and try again.');
    } else {
      showAlert('Clock-in failed', result.error ?? 'Please try again.');
    }
  }

  return (
    <Screen
      header={
        <ScreenHeader
          title="Manual Clock-In"
          onBack={navigation.goBack}
          rightLabel="Save"
          onRightPress={isSaving ? undefined : () => void save()}
        />
      }
      footer={<Button icon="log-in" label="Clock In Provider" busy={isSaving} onPress={() => void save()} />}
    >
      <Column background="surface" border radius="md" pad="md" gap="sm">
        <Fact icon="person" text={providerName || 'Assigned provider'} />
        {eventName ? <Fact icon="calendar" text={eventName} /> : null}
      </Column>
      <Text size="label" color="textQuiet">
        {timeZone
          ? `Times in event time zone (${shortZoneNameAt(clockIn ?? scheduledStart ?? new Date(), timeZone)})`
          : 'Local time (no event time zone)'}
      </Text>
      <Section title="Clock-in time">
        <DateTimeRow
          label="Clock-in"
          icon="log-in-outline"
          value={shown(clockIn)}
          placeholder="Tap to set the clock-in time"
          disabled={isSaving}
          fieldKey="ciStart"
          title="Clock-In Time"
          openAt={clockIn ?? scheduledStart}
          zone={timeZone}
          onEdited={setClockIn}
        />
      </Section>
      <RowGroup>
        <SwitchRow
          title="Also set a clock-out time (completes the shift)"
          value={hasClockOut}
          disabled={isSaving}
          onValueChange={(isOn) => {
            setHasClockOut(isOn);
            setClockOut(null);
          }}
        />
      </RowGroup>
      {hasClockOut && (
        <DateTimeRow
          label="Clock-out"
          icon="log-out-outline"
          value={shown(clockOut)}
          placeholder="Tap to set the clock-out time"
          disabled={isSaving}
          fieldKey="ciEnd"
          title="Clock-Out Time"
          openAt={clockOut ?? clockIn}
          zone={timeZone}
          onEdited={setClockOut}
        />
      )}
      <Section title="Note">
        <TextEditorRow
          label="Note"
          icon="document-text-outline"
          value={note}
          placeholder="Optional"
          maxPreviewLines={3}
          disabled={isSaving}
          fieldKey="ciNote"
          editorPlaceholder="Optional — why the manual clock-in?"
          maxLength={500}
          onEdited={setNote}
        />
      </Section>
    </Screen>
  );
}

const Fact = ({ icon, text }: { icon: IconName; text: string }) => (
  <Row gap="sm">
    <Icon name={icon} color="iconSecondary" />
    <Text fill weight="semiBold">
      {text}
    </Text>
  </Row>
);
