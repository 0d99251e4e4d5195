/*
 * Adds or corrects one treatment of a chart. The whole form is a single `entry` object, which the
 * rows alter through `change`. An empty `treatmentType` shows the type chooser, and any other
 * value shows the fields, the summary and the save button. Saving goes from `check` through
 * `useSave`, which also keeps the draft, to `sendEntry`; the screen then goes back, or first
 * reminds of capnography after a new narcotic.
 */
import { StackActions, useNavigation } from '@react-navigation/native';
import { useState } from 'react';
import { Keyboard } from 'react-native';

import type { NativeChart } from '@/api/charts/chart';
import { isNarcoticMedication } from '@/api/charts/rules/doses';
import { treatmentDetails } from '@/api/charts/rules/treatmentText';
import { drugIn } from '@/api/charts/smartExpansion';
import type { Treatment } from '@/api/charts/treatments';
import { Column } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Text } from '@/components/basics/Text';
import { TextButton } from '@/components/basics/TextButton';
import { TextEditorRow } from '@/components/editors/TextEditorRow';
import { EditableRow } from '@/components/fields/EditableRow';
import { useFieldErrors } from '@/components/fields/useFieldErrors';
import { FormFields } from '@/components/forms/FormFields';
import { useSave } from '@/components/forms/useSave';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { useSettledTaps } from '@/components/screen/SettledTaps';
import { useChart } from '@/contexts/charts/ChartProvider';
import { removeEntry, sendEntry } from '@/contexts/charts/entries';
import { useAuth } from '@/contexts/session/AuthProvider';
import { useBlockAutoReload } from '@/contexts/useBlockAutoReload';
import { laidOver } from '@/lib/changedFields';
import { readDecimal } from '@/lib/text/decimals';
import { showAlert } from '@/services/alert';

import { DeleteEntryButton } from '../entry/DeleteEntryButton';
import { entryKey } from '../entry/draftKeys';
import { MomentRow } from '../entry/MomentRow';
import { TakenUpLine } from '../entry/TakenUpLine';
import { useTakenUp } from '../entry/useTakenUp';
import { AllergyLine } from '../record/AllergyLine';
import { pickedProvider } from '../record/pickers/pickerResults';
import { usePickerResult } from '../record/pickers/usePickerResult';
import { correctedTreatment, newTreatment } from './saveTreatment';
import { entryOf, fieldsOf, newEntry, type TreatmentEntry } from './treatmentEntry';
import { TypeChooser } from './TypeChooser';
import { TypeFields } from './TypeFields';

interface AddTreatmentFormProps {
  chart: NativeChart;
  /** The treatment that is corrected. */
  existing?: Treatment;
  /**
   * Skips the chooser for a new treatment. It has no effect when `existing` is given, except that
   * it isn't needed there.
   */
  preselectedType?: string;
}

export function AddTreatmentForm({ chart, existing, preselectedType = '' }: AddTreatmentFormProps) {
  const navigation = useNavigation();
  const { user } = useAuth();
  const record = useChart();
  const { eventTimeZone, isCompleted } = record;
  // Built once and then left alone, even if the chart or the treatment is loaded again while the
  // form is open. Starting over returns to it, and a draft is compared with it.
  const [first] = useState(() => (existing ? entryOf(existing) : newEntry(preselectedType, user, record)));
  const [entry, setEntry] = useState(first);
  // Merges into the latest held entry and not the one from this render, so two changes in quick
  // succession both survive.
  const change = (changes: Partial<TreatmentEntry>) => setEntry((held) => ({ ...held, ...changes }));
  const { isTakenUp, takeUp, startOver } = useTakenUp(setEntry, () => setEntry(first));
  // Each rule looks at the chosen type first, because values typed for another type stay in the
  // entry and must not block saving. Litres and sutures may be left empty. A suture count of "3 "
  // passes, since it is trimmed, while "2.5" is refused.
  const errors = useFieldErrors({
    medName:
      entry.treatmentType === 'medication' &&
      !entry.medName &&
      !drugIn(entry.notes) &&
      'Choose the medication, or name it in the notes.',
    oxygenLpm:
      entry.treatmentType === 'oxygen' &&
      entry.oxygenLpm !== '' &&
      readDecimal(entry.oxygenLpm) === null &&
      'Enter a number, such as 2.5.',
    sutureCount:
      entry.treatmentType === 'suture' &&
      entry.sutureCount !== '' &&
      !/^\d+$/.test(entry.sutureCount.trim()) &&
      'Enter a whole number.',
  });
  useBlockAutoReload();
  // "Save" appears where the type was tapped, and must not take a second tap.
  useSettledTaps(entry.treatmentType);

  const context = { chart, user, zone: eventTimeZone };
  // The type is checked as well, because "Change type" clears only the type and leaves `medName`
  // in the entry.
  const isNarcotic = entry.treatmentType === 'medication' && isNarcoticMedication(entry.medName);
  // A new treatment is built with the `id` given here, while a correction is built from the
  // existing one. The draft of a correction also stores `before`, the form as it was opened then.
  // If a colleague has changed the notes since and the draft changed only the dose, the form takes
  // the colleague's notes and the draft's dose. Drafts of new treatments are kept apart by
  // preselected type, under 'newoxygen' for example.
  const { save, isSending, finish, leave } = useSave(
    (id) =>
      sendEntry(
        existing ? correctedTreatment(existing, entry, context) : newTreatment(id, entry, context),
        navigation.isFocused,
      ),
    {
      isHandedOver: true,
      mustWait: isCompleted,
      entry: [
        { ...entry, before: existing && first },
        // The draft doesn't undo what a colleague has corrected since.
        ({ before, ...draft }) => takeUp(before ? laidOver(first, before, draft) : draft),
      ],
      draftKey: entryKey('treatment', chart.id, existing?.id ?? `new${preselectedType}`),
      failureTitle: 'Error',
      failureMessage: 'Failed to save treatment. Please try again.',
      then: () => (!existing && isNarcotic ? remindOfCapnography() : navigation.goBack()),
    },
  );

  function check() {
    // Without a type there is nothing to save, and a field error stops here, before the keyboard
    // is dismissed or anything is sent.
    if (!entry.treatmentType || !errors.areFine()) return;
    Keyboard.dismiss();
    void save();
  }

  function remindOfCapnography() {
    showAlert(
      'Capnography Reminder',
      'Narcotic medication administered — obtain an ETCO₂ reading and document it in Vitals.',
      [
        { text: 'Later', style: 'cancel', onPress: () => leave(navigation.goBack) },
        {
          text: 'Add ETCO₂ Now',
          // Replaces this form, so that going back from the vital doesn't lead to a treatment that
          // has already been saved.
          onPress: () =>
            leave(() => navigation.dispatch(StackActions.replace('AddVital', { chartId: chart.id }))),
        },
      ],
    );
  }

  const remove = ({ id }: Treatment) =>
    finish(async () => removeEntry('treatment', chart.id, id), { then: navigation.goBack });

  // Decides only whether the delete button is shown; a treatment entered by someone else can still
  // be opened and corrected here.
  const isOwn = existing && existing.enteredBy === user?.chatUserId;
  // Switches the one screen between its two stages. An existing treatment has no "Change type"
  // button, so it stays in the second.
  const hasType = entry.treatmentType !== '';
  return (
    <Screen
      isFooterMovable
      header={
        <>
          <ScreenHeader
            title={existing ? 'Edit Treatment' : hasType ? 'Treatment Details' : 'Add Treatment'}
            subtitle={chart.patientRecord}
            onBack={navigation.goBack}
            actions={
              isOwn && (
                <DeleteEntryButton
                  label="Delete treatment"
                  title="Delete Treatment"
                  question="Are you sure you want to delete this treatment record?"
                  disabled={isSending}
                  onDelete={() => void remove(existing)}
                />
              )
            }
          />
          <AllergyLine />
        </>
      }
      footer={
        hasType && (
          <>
            <Summary entry={entry} />
            <Button
              label={isSending ? 'Saving...' : existing ? 'Update Treatment' : 'Save Treatment'}
              disabled={isSending}
              onPress={check}
            />
          </>
        )
      }
    >
      <FormFields isSaving={isSending}>
        {isTakenUp && <TakenUpLine since={entry.performedAt} onStartOver={startOver} />}
        {hasType ? (
          <Column gap="sm">
            {!existing && (
              <TextButton
                label="‹ Change type"
                accessibilityLabel="Change type"
                onPress={() => change({ treatmentType: '' })}
              />
            )}
            <MomentRow
              label="Time Performed"
              title={existing ? 'Edit Performed Time' : 'Set Performed Time'}
              value={entry.performedAt}
              onPicked={(performedAt) => change({ performedAt, isTimeGiven: true })}
            />
            <TypeFields entry={entry} change={change} errorOf={errors.of} />
            <GiverRow chart={chart} entry={entry} change={change} />
            <TextEditorRow
              label="Notes (optional)"
              icon="document-text-outline"
              placeholder="Tap to add notes..."
              title="Treatment Notes"
              editorPlaceholder="Additional notes..."
              multiline
              fieldKey="treatmentNotes"
              value={entry.notes}
              onEdited={(notes) => change({ notes })}
            />
          </Column>
        ) : (
          <TypeChooser onChoose={({ key }) => change({ treatmentType: key })} />
        )}
      </FormFields>
    </Screen>
  );
}

/** What is going to stand in the chart, to be read once more before it is saved. */
function Summary({ entry }: { entry: TreatmentEntry }) {
  // Works from the entry as it is typed, so it follows each change. While there are no details to
  // tell, no line is drawn.
  const details = treatmentDetails(fieldsOf(entry, true));
  if (!details) return null;
  return (
    <Text size="headline" weight="bold" align="center" aria-live="polite">
      {details}
    </Text>
  );
}

interface GiverRowProps {
  chart: NativeChart;
  entry: TreatmentEntry;
  change: (changes: Partial<TreatmentEntry>) => void;
}

function GiverRow({ chart, entry: { performer }, change }: GiverRowProps) {
  const { navigate } = useNavigation();
  // Takes a provider only after `expectProvider` was called on this row. The row stays mounted
  // below the picker, so it still knows that it asked when the result comes.
  const expectProvider = usePickerResult(pickedProvider, (provider) => change({ performer: provider }));
  function pick() {
    // Without this call the picked provider would be taken from the slot and dropped.
    expectProvider();
    navigate('ProviderPicker', {
      eventId: chart.referenceEvent,
      currentProviderBubbleId: performer?.bubbleUserId,
    });
  }
  return (
    <EditableRow
      label="Administered By"
      icon="person-outline"
      placeholder="Tap to select provider..."
      value={performer?.fullName}
      onPress={pick}
    />
  );
}
