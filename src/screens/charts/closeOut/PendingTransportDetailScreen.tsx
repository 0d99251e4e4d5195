import { useNavigation } from '@react-navigation/native';
import { useState } from 'react';

import type { NativeChart } from '@/api/charts/chart';
import {
  DISPOSITION_LABELS,
  isAhead,
  isTimedOtherwise,
  pendingTransportOf,
  pendingTransportPatch,
} from '@/api/charts/rules/closeOut';
import { pickedMoment, timeOfNewCare } from '@/api/charts/rules/momentOfCare';
import { Button } from '@/components/basics/Button';
import { IconButton } from '@/components/basics/IconButton';
import { FormFields } from '@/components/forms/FormFields';
import { useForm } from '@/components/forms/useForm';
import { TimePickerModal } from '@/components/overlays/TimePickerModal';
import { useChart } from '@/contexts/charts/ChartProvider';
import { useServerNow } from '@/contexts/data/useServerNow';
import { useBlockAutoReload } from '@/contexts/useBlockAutoReload';
import type { ScreenProps } from '@/lib/navigation/routes';
import { withDay } from '@/lib/time/dayHeading';
import { formatTime24 } from '@/lib/time/time24';
import { shortZoneNameAt, utcToZonedWallTime } from '@/lib/time/zoneTime';
import { serverNow } from '@/services/serverClock';

import { entryKey } from '../entry/draftKeys';
import { useChartAsRead } from '../entry/useChartAsRead';
import { LoadedChart } from '../LoadedChart';
import type { ChartRoutes } from '../routes';
import { CloseOutScreen } from './CloseOutScreen';
import { FutureWarning } from './FutureWarning';
import { PickedValue } from './PickedValue';
import { TransportFields } from './TransportFields';

const TITLE = 'Pending Transport';

/** What is known of the ambulance that a patient waits for. */
export function PendingTransportDetailScreen({
  route,
  navigation,
}: ScreenProps<ChartRoutes, 'PendingTransportDetail'>) {
  return (
    <LoadedChart chartId={route.params.chartId} title={TITLE} onBack={navigation.goBack}>
      {(chart) => <PendingTransportDetailInner chart={chart} />}
    </LoadedChart>
  );
}

function PendingTransportDetailInner({ chart }: { chart: NativeChart }) {
  const { goBack } = useNavigation();
  const { isCompleted, eventTimeZone } = useChart();
  useBlockAutoReload();
  const { readAgain, latest, patchAsRead } = useChartAsRead(chart, pendingTransportOf);
  const form = useForm(
    pendingTransportOf(chart),
    (_, values) => patchAsRead(pendingTransportPatch(values, latest(), Date.parse(serverNow()))),
    {
      draftKey: entryKey('transport', chart.id),
      labels: { ...DISPOSITION_LABELS, at: 'Transport Time' },
      inWords: (values) => ({
        ...values,
        transportLevel: values.transportLevel.toUpperCase(),
        at: values.at && formatTime24(values.at, eventTimeZone),
      }),
      // Saving writes all transport details, so colleagues' changes must be read first.
      readAgain,
      mustWait: isCompleted,
      failureTitle: 'Could not save transport details',
      then: goBack,
    },
  );
  const transport = form.values!;

  return (
    <CloseOutScreen
      title={TITLE}
      footer={
        <Button
          label="Save"
          busy={form.isSaving}
          disabled={isCompleted}
          onPress={() => (form.hasChanges ? void form.save() : goBack())}
        />
      }
    >
      <FormFields isSaving={form.isSaving}>
        <TransportFields details={transport} change={form.change} />
        {!isTimedOtherwise(chart) && (
          <TransportTime at={transport.at} onChange={(at) => form.set('at', at)} />
        )}
      </FormFields>
    </CloseOutScreen>
  );
}

interface TransportTimeProps {
  at: string | null;
  onChange: (at: string | null) => void;
}

function TransportTime({ at, onChange }: TransportTimeProps) {
  const record = useChart();
  const { eventTimeZone: zone } = record;
  const [isOpen, setOpen] = useState(false);
  const now = useServerNow();
  const isWrong = at !== null && isAhead(at, now);
  return (
    <>
      <PickedValue
        label="Transport Time (optional)"
        icon="time-outline"
        kind="Time"
        value={at && withDay(formatTime24(at, zone), at, zone, now)}
        zoneName={at ? shortZoneNameAt(at, zone) : undefined}
        isWrong={isWrong}
        onPress={() => setOpen(true)}
      >
        {at && (
          <IconButton
            icon="close-circle"
            label="Clear the transport time"
            color="iconSecondary"
            onPress={() => onChange(null)}
          />
        )}
      </PickedValue>
      {isWrong && <FutureWarning text="Transport time cannot be in the future — it will not be saved" />}
      <TimePickerModal
        visible={isOpen}
        title="Transport Time"
        selectedTime={utcToZonedWallTime(new Date(at ?? timeOfNewCare(record, now)), zone)}
        minuteStep={1}
        onSelect={(picked) => onChange(pickedMoment(picked, zone, record, now))}
        onClose={() => setOpen(false)}
      />
    </>
  );
}
