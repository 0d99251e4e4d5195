/*
 * Lets the user enter or correct one set of vital signs in a chart that is already loaded. The
 * draft from useVitalsEntry feeds the tiles, and a tap on a tile opens its keypad route with the
 * chart's id, the age and the tile's current values. Saving, deleting and the question about
 * unsaved changes all go through useSave, which gets the draft, the check for impossible values
 * and the way back.
 */
import { CommonActions, useNavigation } from '@react-navigation/native';

import type { NativeChart } from '@/api/charts/chart';
import { ageOf } from '@/api/charts/rules/birthDates';
import { impossibleValues, type VitalFormParams } from '@/api/charts/rules/vitalSigns';
import type { Vital } from '@/api/charts/vitals';
import { Button } from '@/components/basics/Button';
import { FormFields } from '@/components/forms/FormFields';
import { useSave } from '@/components/forms/useSave';
import { Columns } from '@/components/screen/Columns';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { removeEntry, sendEntry } from '@/contexts/charts/entries';
import { useChart } from '@/contexts/charts/ChartProvider';
import { useAuth } from '@/contexts/session/AuthProvider';
import { useBlockAutoReload } from '@/contexts/useBlockAutoReload';
import { ask } from '@/services/ask';

import { DeleteEntryButton } from '../entry/DeleteEntryButton';
import { entryKey } from '../entry/draftKeys';
import { MomentRow } from '../entry/MomentRow';
import { TakenUpLine } from '../entry/TakenUpLine';
import { useTakenUp } from '../entry/useTakenUp';
import { vitalsEntry } from './saveVitals';
import { useVitalsEntry } from './useVitalsEntry';
import { paramsOf, VITAL_TILES } from './vitalTiles';
import { isEmptySet } from './vitalTexts';
import { VitalTileButton } from './VitalTileButton';

interface VitalsEntryFormProps {
  chart: NativeChart;
  /** The set of vital signs that is corrected. */
  existing?: Vital;
}

export function VitalsEntryForm({ chart, existing }: VitalsEntryFormProps) {
  const navigation = useNavigation();
  const { user } = useAuth();
  const { isCompleted } = useChart();
  const { draft, hasChanges, setRecordedAt, ...entry } = useVitalsEntry(existing);
  // takeUp is handed on to useSave together with the draft, while startOver is offered to the user
  // in the line that shows as long as isTakenUp holds.
  const { isTakenUp, takeUp, startOver } = useTakenUp(entry.show, entry.startOver);
  useBlockAutoReload();
  const { texts, recordedAt } = draft;
  const saveLabel = existing ? 'Update Vitals' : 'Save Vitals';
  // An empty set can't be saved: the button is disabled, and the question on leaving offers no
  // save either.
  const isEmpty = isEmptySet(texts);
  // Null becomes undefined here, because the tiles take a number or undefined.
  const age = ageOf({ dob: chart.patientDob, age: chart.patientAge }) ?? undefined;

  // A correction passes the existing set and so ignores the id from useSave; only a new set takes
  // that id. isFocused is passed as a function, so it can be asked later whether this screen is
  // still in front, not just at the time of the tap.
  const { save, isSending, finish } = useSave(
    (id) => sendEntry(vitalsEntry(existing ?? id, draft, chart, user), navigation.isFocused),
    {
      check: () => isMeant(texts),
      isHandedOver: true,
      mustWait: isCompleted,
      entry: [draft, takeUp],
      hasChanges,
      draftKey: entryKey('vitals', chart.id, existing?.id),
      failureTitle: 'Error',
      failureMessage: 'Failed to save vital signs. Please try again.',
      question: {
        title: 'Unsaved Changes',
        message: 'You have unsaved changes. What would you like to do?',
        stay: 'Keep Editing',
        save: isEmpty ? undefined : { text: saveLabel, onPress: () => void save() },
      },
      then: navigation.goBack,
    },
  );

  // Uses finish of the same useSave as saving does. The async wrapper turns an error thrown by
  // removeEntry into a rejected promise.
  const remove = ({ id }: Vital) =>
    finish(async () => removeEntry('vitals', chart.id, id), { then: navigation.goBack });

  // The delete button shows only to the user whose chatUserId is in enteredBy. For a new set
  // existing is undefined, so there is no button.
  const isOwn = existing && existing.enteredBy === user?.chatUserId;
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
                disabled={isSending}
                onDelete={() => void remove(existing)}
              />
            )
          }
        />
      }
      footer={
        <Button
          label={isSending ? 'Saving...' : saveLabel}
          disabled={isSending || isEmpty}
          onPress={() => void save()}
        />
      }
    >
      <FormFields isSaving={isSending}>
        {isTakenUp && <TakenUpLine since={recordedAt} onStartOver={startOver} />}
        <MomentRow
          label="Time Recorded"
          title={existing ? 'Edit Recorded Time' : 'Set Recorded Time'}
          value={recordedAt}
          onPicked={setRecordedAt}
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
                    ...paramsOf(tile, texts),
                  }),
                )
              }
            />
          ))}
        </Columns>
      </FormFields>
    </Screen>
  );
}

/** Two tiles of this width fit side by side on the smallest phone. */
const TILE_WIDTH = 130;

/** Asks about values that no patient can have. The user may save them all the same. */
function isMeant(texts: VitalFormParams): Promise<boolean> {
  // Each impossible value gets a line of its own in the question. With none the promise resolves
  // to true at once, and the user isn't asked.
  const impossible = impossibleValues(texts);
  if (impossible.length === 0) return Promise.resolve(true);
  const question = `${impossible.join('\n')}\n\nThis looks like a typo.`;
  return ask('Is this right?', question, { yes: 'Save anyway', no: 'Change it' });
}
