import { useNavigation } from '@react-navigation/native';

import { ageOf } from '@/api/charts/rules/birthDates';
import type { Vital } from '@/api/charts/vitals';
import { Column } from '@/components/basics/Box';
import { ADD_BUTTON_ROOM, FloatingAddButton } from '@/components/basics/FloatingAddButton';
import { Columns } from '@/components/screen/Columns';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { Screen } from '@/components/screen/Screen';
import { Notice } from '@/components/states/Notice';
import { useChart } from '@/contexts/charts/ChartProvider';

import { entriesOf } from '../entry/draftKeys';
import { KeptEntries } from '../entry/KeptEntries';
import { RecheckBanner } from '../record/details/RecheckBanner';
import type { VitalsDraft } from './useVitalsEntry';
import { VitalCard } from './VitalCard';

/** All sets of vital signs in a chart, the newest first. */
export function VitalsTab() {
  const { navigate } = useNavigation();
  const { chart, vitals, isCompleted, isRefreshing, refresh } = useChart();
  if (!chart) return null;
  const chartId = chart.id;
  const age = ageOf({ dob: chart.patientDob, age: chart.patientAge });
  const open = (vital?: Vital) =>
    navigate('AddVital', { chartId, ...(vital && { existingVital: JSON.stringify(vital) }) });
  return (
    <Column fill>
      <Screen maxWidth={FRAME_WIDTHS.wide} isRefreshing={isRefreshing} refresh={refresh}>
        <KeptEntries<VitalsDraft>
          draftsOf={entriesOf('vitals', chartId)}
          name="vitals"
          timeOf={({ recordedAt }) => recordedAt}
          onContinue={(what) => open(vitals.find(({ id }) => id === what))}
        />
        {vitals.length === 0 ? (
          <Notice icon="pulse" title="No vitals documented" />
        ) : (
          <>
            <RecheckBanner />
            <Columns>
              {vitals.map((vital) => (
                <VitalCard
                  key={vital.id}
                  vital={vital}
                  age={age}
                  onPress={isCompleted ? undefined : () => open(vital)}
                />
              ))}
            </Columns>
          </>
        )}
        {!isCompleted && <Column style={{ height: ADD_BUTTON_ROOM }} />}
      </Screen>
      {!isCompleted && <FloatingAddButton label="Add vitals" onPress={() => open()} />}
    </Column>
  );
}
