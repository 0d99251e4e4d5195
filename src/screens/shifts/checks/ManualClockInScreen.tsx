import { useEffect, useState } from 'react';

import { adminClockInProvider, type ActionFailure } from '@/api/shifts/actions';
import { manualTimesProblem } from '@/api/shifts/manualClockIn';
import { Button } from '@/components/basics/Button';
import { Card } from '@/components/basics/Card';
import type { IconName } from '@/components/basics/Icon';
import { IconText } from '@/components/basics/IconText';
import { Text } from '@/components/basics/Text';
import { DateTimeRow } from '@/components/editors/DateTimeRow';
import { TextEditorRow } from '@/components/editors/TextEditorRow';
import { useSave } from '@/components/forms/useSave';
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

interface ManualHours {
  /** ISO texts. */
  clockIn: string | null;
  clockOut: string | null;
  hasClockOut: boolean;
  note: string;
}

const NOTHING: ManualHours = { clockIn: null, clockOut: null, hasClockOut: false, note: '' };

/** Records after the fact when somebody else's work began, and perhaps ended. */
export function ManualClockInScreen({
  route: { params },
  navigation,
}: ScreenProps<ShiftRoutes, 'ManualClockIn'>) {
  const { shiftId, providerId, providerName, eventName, scheduledStart } = params;
  const timeZone = params.timeZone || undefined;
  const [entered, setEntered] = useState<ManualHours>(NOTHING);
  const { clockIn, clockOut, hasClockOut, note } = entered;
  const change = (changes: Partial<ManualHours>) => setEntered((held) => ({ ...held, ...changes }));
  const { save, isSending } = useSave(
    async (idempotencyKey) => {
      const result = await adminClockInProvider(shiftId, clockIn!, {
        clockOutTimeIso: hasClockOut ? clockOut : null,
        note: note.trim() || null,
        timeZone: params.timeZone,
        providerId,
        idempotencyKey,
      });
      if (!result.success) throw new Error(explainFailure(result), { cause: result });
      changed('shifts');
      changed('timesheets');
    },
    {
      entry: [entered, setEntered],
      draftKey: `manual clock-in ${shiftId} ${providerId}`,
      failureTitle: 'Clock-in failed',
      success: () => ['Provider clocked in', `${providerName || 'The provider'} is now clocked in.`],
      then: navigation.goBack,
    },
  );

  useEffect(() => {
    if (!shiftId) navigation.goBack();
  }, [shiftId, navigation]);

  const shown = (time: string | null) => time && formatDateTime24WithTz(time, timeZone);

  function handleSave() {
    const problem = manualTimesProblem({ clockIn, clockOut: hasClockOut ? clockOut : undefined });
    if (problem) showAlert(...problem);
    else void save();
  }

  return (
    <Screen
      header={
        <ScreenHeader
          title="Manual Clock-In"
          onBack={navigation.goBack}
          rightLabel="Save"
          rightBusy={isSending}
          onRightPress={handleSave}
        />
      }
      footer={<Button icon="log-in" label="Clock In Provider" busy={isSending} onPress={handleSave} />}
    >
      <Card>
        <Fact icon="person" text={providerName || 'Assigned provider'} />
        {eventName ? <Fact icon="calendar" text={eventName} /> : null}
      </Card>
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
          disabled={isSending}
          fieldKey="ciStart"
          title="Clock-In Time"
          openAt={clockIn ?? scheduledStart}
          zone={timeZone}
          minuteStep={1}
          onEdited={(time) => change({ clockIn: time })}
        />
      </Section>
      <RowGroup>
        <SwitchRow
          title="Also set a clock-out time (completes the shift)"
          value={hasClockOut}
          disabled={isSending}
          onValueChange={(isOn) => change({ hasClockOut: isOn, clockOut: null })}
        />
      </RowGroup>
      {hasClockOut && (
        <DateTimeRow
          label="Clock-out"
          icon="log-out-outline"
          value={shown(clockOut)}
          placeholder="Tap to set the clock-out time"
          disabled={isSending}
          fieldKey="ciEnd"
          title="Clock-Out Time"
          openAt={clockOut ?? clockIn}
          zone={timeZone}
          minuteStep={1}
          onEdited={(time) => change({ clockOut: time })}
        />
      )}
      <Section title="Note">
        <TextEditorRow
          label="Note"
          icon="document-text-outline"
          value={note}
          placeholder="Optional"
          maxPreviewLines={3}
          disabled={isSending}
          fieldKey="ciNote"
          editorPlaceholder="Optional — why the manual clock-in?"
          maxLength={500}
          onEdited={(text) => change({ note: text })}
        />
      </Section>
    </Screen>
  );
}

function explainFailure({ errorCode, error }: ActionFailure): string {
  return errorCode === 'unreachable'
    ? 'Unable to reach the server. Check your connection and try again.'
    : (error ?? 'Please try again.');
}

const Fact = ({ icon, text }: { icon: IconName; text: string }) => (
  <IconText icon={icon} weight="semiBold">
    {text}
  </IconText>
);
