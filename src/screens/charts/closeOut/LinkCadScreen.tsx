import { useNavigation } from '@react-navigation/native';
import { Keyboard } from 'react-native';

import type { NativeChart } from '@/api/charts/chart';
import type { CadIncident } from '@/api/dispatch/incidents';
import { Column } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Text } from '@/components/basics/Text';
import { useSending } from '@/components/forms/useSending';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { useChart } from '@/contexts/charts/ChartProvider';
import { ifStillHere } from '@/lib/navigation/ifStillHere';
import type { ScreenProps } from '@/lib/navigation/routes';

import { LoadedChart } from '../LoadedChart';
import type { ChartRoutes } from '../routes';
import { CadIncidentPicker } from './CadIncidentPicker';
import { CompletedLine } from './CloseOutScreen';

const TITLE = 'Link CAD Incident';

/** Ties a chart to the call that led to the patient. */
export function LinkCadScreen({ route, navigation }: ScreenProps<ChartRoutes, 'LinkCad'>) {
  return (
    <LoadedChart chartId={route.params.chartId} title={TITLE} onBack={navigation.goBack}>
      {(chart) => <LinkCadInner chart={chart} />}
    </LoadedChart>
  );
}

function LinkCadInner({ chart }: { chart: NativeChart }) {
  const { referenceEvent, linkedIncident } = chart;
  const navigation = useNavigation();
  const { goBack } = navigation;
  const { patchChart, isCompleted } = useChart();
  const { isSending, run } = useSending();

  async function link(incidentId: string | null, failureTitle: string) {
    if (!isCompleted)
      await run(() => patchChart({ linked_incident: incidentId }), {
        failureTitle,
        then: ifStillHere(navigation, goBack),
      });
  }
  function choose({ id, recordId }: CadIncident) {
    Keyboard.dismiss();
    if (linkedIncident === recordId || linkedIncident === id) goBack();
    else void link(recordId, 'Could not link incident');
  }

  return (
    <Screen
      scroll={false}
      header={
        <ScreenHeader title={TITLE} subtitle={chart.patientRecord} onBack={goBack} rightBusy={isSending} />
      }
      footer={
        linkedIncident &&
        !isCompleted && (
          <Button
            kind="destructive"
            icon="close-circle-outline"
            label="Remove incident link"
            disabled={isSending}
            onPress={() => void link(null, 'Could not remove link')}
          />
        )
      }
    >
      <Column gap="sm" padX="md" style={{ paddingTop: 12 }}>
        <CompletedLine />
        <Text color="textSecondary">
          Connect this chart to a dispatch (CAD) record. Pick an incident below, or remove the current link.
        </Text>
      </Column>
      <CadIncidentPicker eventId={referenceEvent} selectedIncidentId={linkedIncident} onSelect={choose} />
    </Screen>
  );
}
