import { useNavigation } from '@react-navigation/native';

import { ageOf } from '@/api/charts/rules/birthDates';
import { Column } from '@/components/basics/Box';
import { ADD_BUTTON_ROOM, FloatingAddButton } from '@/components/basics/FloatingAddButton';
import { Columns } from '@/components/screen/Columns';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { Screen } from '@/components/screen/Screen';
import { Notice } from '@/components/states/Notice';
import { useChart } from '@/contexts/charts/ChartProvider';

import { KeptEntryLine } from '../entry/KeptEntryLine';
import { RecheckBanner } from '../record/details/RecheckBanner';
import { newSetKey, type VitalsDraft } from './useVitalsEntry';
import { VitalCard } from './VitalCard';

/** All sets of vital signs of a patient, the newest first. */
export function VitalsTab() {
  const { navigate } = useNavigation();
  const { chart, vitals, isCompleted, isRefreshing, refresh } = useChart();
  if (!chart) return null;
  const chartId = chart.id;
  const age = ageOf({ dob: chart.patientDob, age: chart.patientAge });
  return (
    <Column fill>
      <Screen
        maxWidth={FRAME_WIDTHS.wide}
        refreshing={isRefreshing}
        onRefresh={() => void refresh().catch(() => {})}
      >
        {!isCompleted && (
          <KeptEntryLine<VitalsDraft>
            draftKey={newSetKey(chartId)}
            name="vitals"
            timeOf={({ entry }) => (vitals.some(({ id }) => id === entry.id) ? null : entry.recordedAt)}
            onContinue={() => navigate('AddVital', { chartId })}
          />
        )}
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
                  onPress={
                    isCompleted
                      ? undefined
                      : () => navigate('AddVital', { chartId, existingVital: JSON.stringify(vital) })
                  }
                />
              ))}
            </Columns>
          </>
        )}
        {!isCompleted && <Column style={{ height: ADD_BUTTON_ROOM }} />}
      </Screen>
      {!isCompleted && (
        <FloatingAddButton label="Add vitals" onPress={() => navigate('AddVital', { chartId })} />
      )}
    </Column>
  );
}
