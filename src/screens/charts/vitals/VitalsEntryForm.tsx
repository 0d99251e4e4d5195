import { CommonActions, useNavigation } from '@react-navigation/native';

import type { NativeChart } from '@/api/charts/chart';
import type { ChartRecord } from '@/api/charts/reads';
import { ageOf } from '@/api/charts/rules/birthDates';
import { deleteVital, updateVital, type Vital } from '@/api/charts/vitals';
import { Button } from '@/components/basics/Button';
import { useLeaveGuard } from '@/components/forms/useLeaveGuard';
import { Columns } from '@/components/screen/Columns';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { showInRecord } from '@/contexts/charts/shownRecord';
import { useAuth } from '@/contexts/session/AuthProvider';
import { useBlockAutoReload } from '@/contexts/useBlockAutoReload';
import { useOneAtATime } from '@/lib/state/useOneAtATime';
import { explainError, messageOf } from '@/lib/text/errorText';
import { showAlert } from '@/services/alert';

import { DeleteEntryButton } from '../entry/DeleteEntryButton';
import { withStored, without } from '../entry/entries';
import { MomentRow } from '../entry/MomentRow';
import { TakenUpLine } from '../entry/TakenUpLine';
import { useAgainstDoubleTaps } from '../entry/useAgainstDoubleTaps';
import { storeNewSet } from './saveVitals';
import { useVitalsEntry } from './useVitalsEntry';
import { VITAL_TILES } from './vitalTiles';
import { fieldsOf, isEmptySet } from './vitalTexts';
import { VitalTileButton } from './VitalTileButton';

interface VitalsEntryFormProps {
  chart: NativeChart;
  /** The set that is corrected. */
  existing?: Vital;
}

export function VitalsEntryForm({ chart, existing }: VitalsEntryFormProps) {
  const navigation = useNavigation();
  const { user } = useAuth();
  const { entry, texts, hasChanges, change, ...draft } = useVitalsEntry(chart.id, existing);
  const [isBusy, runAlone] = useOneAtATime();
  const onlyMeant = useAgainstDoubleTaps();
  const saveLabel = existing ? 'Update Vitals' : 'Save Vitals';
  const isEmpty = isEmptySet(texts);
  const age = ageOf({ dob: chart.patientDob, age: chart.patientAge }) ?? undefined;
  const leave = useLeaveGuard(hasChanges, {
    title: 'Unsaved Changes',
    message: 'You have unsaved changes. What would you like to do?',
    stay: 'Keep Editing',
    onDiscard: draft.dropDraft,
    // Without a network the next patient can't wait for this set.
    save: isEmpty
      ? undefined
      : entry.wasSent
        ? { text: 'Keep for Later', onPress: () => leave(navigation.goBack) }
        : { text: saveLabel, onPress: () => void save() },
  });
  useBlockAutoReload();

  const save = () =>
    runAlone(async () => {
      const fields = fieldsOf(texts, entry.recordedAt);
      try {
        const stored = existing
          ? await updateVital(existing.id, fields)
          : await storeNewSet(chart, { ...entry, fields }, user);
        draft.dropDraft();
        await showInRecord(chart.id, (record) => withVital(record, stored));
        leave(navigation.goBack);
      } catch (error) {
        console.warn('[VitalsEntry] save error:', messageOf(error));
        change({ wasSent: true });
        showAlert('Error', explainError(error, 'Failed to save vital signs. Please try again.'));
      }
    });

  const remove = ({ id }: Vital) =>
    runAlone(async () => {
      try {
        await deleteVital(id);
        draft.dropDraft();
        await showInRecord(chart.id, (record) => ({ ...record, vitals: without(record.vitals, id) }));
        leave(navigation.goBack);
      } catch (error) {
        console.warn('[VitalsEntry] delete error:', messageOf(error));
        showAlert('Error', explainError(error, 'Failed to delete vital record.'));
      }
    });

  const isOwn = existing?.recordedBy && existing.recordedBy === user?.chatUserId;
  return (
    <Screen
      header={
        <ScreenHeader
          title={existing ? 'Edit Vitals' : 'Add Vitals'}
          subtitle={chart.patientRecord}
          onBack={navigation.goBack}
          actions={
            isOwn && (
              <DeleteEntryButton
                label="Delete vitals"
                title="Delete Vital"
                question="Are you sure you want to delete this vital record?"
                disabled={isBusy}
                onDelete={() => void remove(existing)}
              />
            )
          }
        />
      }
      footer={
        <Button
          label={isBusy ? 'Saving...' : saveLabel}
          disabled={isBusy || isEmpty}
          onPress={onlyMeant(() => void save())}
        />
      }
    >
      {draft.isTakenUp && <TakenUpLine since={entry.recordedAt} onStartOver={draft.startOver} />}
      <MomentRow
        label="Time Recorded"
        title={existing ? 'Edit Recorded Time' : 'Set Recorded Time'}
        value={entry.recordedAt}
        keepsDay={existing !== undefined}
        onPicked={(recordedAt) => change({ recordedAt })}
      />
      <Columns width="text" least={TILE_WIDTH} most={4}>
        {VITAL_TILES.map((tile) => (
          <VitalTileButton
            key={tile.key}
            tile={tile}
            texts={texts}
            age={age}
            onPress={() =>
              navigation.dispatch(
                CommonActions.navigate(tile.route, {
                  chartId: chart.id,
                  age,
                  ...tile.getRouteParams(texts),
                }),
              )
            }
          />
        ))}
      </Columns>
    </Screen>
  );
}

/** Two beside each other on the smallest phone. */
const TILE_WIDTH = 130;

const withVital = (record: ChartRecord, stored: Vital): ChartRecord => ({
  ...record,
  vitals: withStored(record.vitals, stored, ({ recordedAt }) => recordedAt),
});
