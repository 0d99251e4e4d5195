/*
 * Collects a patient's first assessment and identity, and hands them over to become a chart. Edits
 * from the fields and the card scanner pass through `change`, which merges them into one state
 * object holding the form, the chart ids and the time of the first try. A press on "Create
 * Patient" checks the date of birth, fixes that time and raises a counter; an effect then starts
 * the save, which looks for begun charts before `onSubmit` gets the form. Unsent entries are kept
 * as a draft under the call's id, and closing asks whether to keep or discard them.
 */
import { useEffect, useEffectEvent, useState } from 'react';

import { patientDraftOf, type OfCall } from '@/api/charts/uncharted';
import { newFieldChartIds, type FieldChartIds } from '@/api/crew/fieldChart';
import { SectionTitle } from '@/components/basics/SectionTitle';
import { showAlert } from '@/services/alert';
import { serverNow } from '@/services/serverClock';
import { colors } from '@/theme/tokens';
import { Column, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { ButtonPair } from '@/components/basics/ButtonPair';
import { NameFields } from '@/components/charts/NameFields';
import { PatientIDScanner } from '@/components/charts/PatientIDScanner';
import { YesNoRow } from '@/components/charts/YesNoRow';
import { ChipSelect } from '@/components/fields/ChipSelect';
import { FormField } from '@/components/fields/FormField';
import { FormFields } from '@/components/forms/FormFields';
import { useSave } from '@/components/forms/useSave';
import { Layer } from '@/components/overlays/Layer';
import { Columns } from '@/components/screen/Columns';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';

import {
  EMPTY_PATIENT,
  GENDERS,
  isDobWrong,
  withCard,
  withTypedAge,
  withTypedDob,
  type CreatePatientForm,
} from './patientForm';
import type { Begun } from './begunCharts';

interface CreatePatientModalProps {
  /** The patient's call. The phone keeps the entries under it until there is a chart. */
  call: OfCall;
  onClose: () => void;
  findBegun: (ids: FieldChartIds) => Promise<Begun | null>;
  /** Creates the chart. The opener then closes this form. */
  onSubmit: (form: CreatePatientForm, begun: Begun, ids: FieldChartIds, triedAt?: string) => Promise<void>;
}

/** A form for the first assessment of a call's patient, and for who the patient is. Every field may stay empty. */
export function CreatePatientModal({ call, onClose, findBegun, onSubmit }: CreatePatientModalProps) {
  // The form, its ids and the time of the first try share one state, so a render can't pair a
  // changed form with the ids of the earlier one.
  const [{ form, ids, triedAt }, setEntered] = useState(() => enteredNow(EMPTY_PATIENT));
  // Read once, when the form mounts, and not renewed by later renders.
  const [openedAt] = useState(serverNow);
  const [presses, setPresses] = useState(0);
  const [isScanning, setScanning] = useState(false);
  // The submit uses the form, ids and time of the current render, and the ids are the same ones
  // that `findBegun` is asked about below.
  const { save, isSending, finish } = useSave((_id, begun: Begun) => onSubmit(form, begun, ids, triedAt), {
    check: () => findBegun(ids),
    // A patient who is kept for later before the first try was met when the form was opened.
    entry: [
      { ...call, form, triedAt: triedAt ?? openedAt },
      (kept) => setEntered(enteredNow(kept.form, kept.triedAt)),
    ],
    // The form lies over the screens, and asks by itself before it closes.
    hasChanges: false,
    draftKey: patientDraftOf(call.incident.id),
    failureTitle: 'Error',
    failureMessage: 'Failed to create patient. Please try again.',
  });
  // Builds on the state held at that moment, so two changes before one render both count. The time
  // of the first try is carried over while the ids are renewed.
  const change = (changes: Partial<CreatePatientForm>) =>
    setEntered((held) => enteredNow({ ...held.form, ...changes }, held.triedAt));
  // Sends after the next render, so that the phone keeps what is sent, with the time of the first try.
  const send = useEffectEvent(() => void save());
  // The counter starts at 0, so opening the form sends nothing. A number is used because each
  // press must change it to run the effect again; a flag left at true would ignore the second
  // press.
  useEffect(() => {
    if (presses > 0) send();
  }, [presses]);

  // Does nothing while a save is running, so the form can't vanish before its outcome is known.
  function close() {
    if (isSending) return;
    // An untouched form closes without a question, and so does one whose entries were all cleared
    // again, since the values are compared as text. Once a try was made, the question comes even
    // for an empty form.
    if (!triedAt && JSON.stringify(form) === JSON.stringify(EMPTY_PATIENT)) return onClose();
    showAlert('No chart yet', 'Keep what you have entered for later, or discard it?', [
      { text: 'Keep editing', style: 'cancel' },
      {
        text: 'Discard',
        style: 'destructive',
        // Discarding closes by way of `finish`, while "Keep for later" calls `onClose` directly
        // and leaves the draft as it is.
        onPress: () => void finish(async () => onClose()),
      },
      { text: 'Keep for later', onPress: onClose },
    ]);
  }

  // A wrong date stops here, before a time is fixed or anything is sent. Otherwise React applies
  // both updates in one render, so the effect already sees `triedAt`. The state is spread and not
  // rebuilt with `enteredNow`, which keeps the ids: a retry after a failure then goes out under
  // the same chart id.
  function submit() {
    if (isDobWrong(form)) {
      showAlert('Check the date of birth', 'Enter it as MM/DD/YYYY, or leave it empty.');
    } else {
      // A second try doesn't mean that the patient came later, so the time of the first one stays.
      setEntered((held) => ({ ...held, triedAt: held.triedAt ?? serverNow() }));
      setPresses((before) => before + 1);
    }
  }

  // Shared by the scanner's own close, a finished scan and the system's request to close the
  // layer. With the scanner open, that request leads back to the form and not out of it.
  const closeScanner = () => setScanning(false);
  return (
    <Layer visible animationType="slide" onRequestClose={isScanning ? closeScanner : close}>
      {isScanning ? (
        <PatientIDScanner
          onClose={closeScanner}
          onScanned={(card) => {
            // The scanner is closed first, and the card is then merged into the form as an
            // ordinary change, so it brings new ids as typing does.
            closeScanner();
            change(withCard(form, card));
          }}
        />
      ) : (
        <Screen
          maxWidth={FRAME_WIDTHS.wide}
          header={<ScreenHeader title="Create Patient" onClose={close} />}
          footer={
            <ButtonPair>
              <Button kind="secondary" label="Cancel" disabled={isSending} onPress={close} />
              <Button icon="person-add" label="Create Patient" busy={isSending} onPress={submit} />
            </ButtonPair>
          }
        >
          <FormFields isSaving={isSending}>
            <Columns most={2}>
              <Assessment form={form} onChange={change} />
              <Demographics form={form} onChange={change} onScan={() => setScanning(true)} />
            </Columns>
          </FormFields>
        </Screen>
      )}
    </Layer>
  );
}

/** Each change brings new ids, since the form may now be about another patient. */
const enteredNow = (form: CreatePatientForm, triedAt?: string) => ({
  form,
  ids: newFieldChartIds(),
  triedAt,
});

/**
 * The two halves of the form keep no state. Each reports only the fields that changed, and
 * `change` fills in the rest.
 */
interface PartProps {
  form: CreatePatientForm;
  onChange: (changes: Partial<CreatePatientForm>) => void;
}

/**
 * `ChipSelect` reports a plain string, so the patient type is cast; the options offered limit it
 * to "injured" and "sick".
 */
function Assessment({ form, onChange }: PartProps) {
  return (
    <Column gap="lg">
      <Title text="Assessment" />
      <ChipSelect
        label="Patient Type"
        options={['injured', 'sick']}
        displayLabels={['Injured', 'Sick']}
        color={colors.hvRed}
        value={form.patientType}
        onChange={(type) => onChange({ patientType: type as CreatePatientForm['patientType'] })}
      />
      <YesNoRow label="Alert & Oriented" value={form.isAlert} onAnswer={(isAlert) => onChange({ isAlert })} />
      <YesNoRow
        label="Decisional Capacity"
        value={form.decisionalCapacity}
        onAnswer={(decisionalCapacity) => onChange({ decisionalCapacity })}
      />
      <FormField
        label="Chief Complaint"
        placeholder="e.g., Laceration, Syncope, Ankle injury..."
        value={form.chiefComplaint}
        onChangeText={(chiefComplaint) => onChange({ chiefComplaint })}
      />
    </Column>
  );
}

/**
 * The date of birth and the age go through helpers that return a set of changes, so that one entry
 * can affect more than its own field. The age helper also gets the present form, while the date
 * helper works from the typed text alone. The limit of 10 characters is the length of MM/DD/YYYY
 * with its slashes.
 */
function Demographics({ form, onChange, onScan }: PartProps & { onScan: () => void }) {
  return (
    <Column gap="lg">
      <Row gap="sm" wrap justify="between">
        <Title text="Demographics" />
        <Button kind="secondary" icon="scan" label="Scan ID" onPress={onScan} />
      </Row>
      <Column gap="lg">
        <NameFields
          names={form}
          labels={{ firstName: 'First Name', lastName: 'Last Name' }}
          placeholders={{ firstName: 'First', lastName: 'Last' }}
          onChange={onChange}
        />
        <Row gap="sm" align="start">
          <Column style={{ flex: 2 }}>
            <FormField
              label="Date of Birth"
              placeholder="MM/DD/YYYY"
              inputMode="numeric"
              maxLength={10}
              value={form.dateOfBirth}
              onChangeText={(typed) => onChange(withTypedDob(typed))}
            />
          </Column>
          <Column fill>
            <FormField
              label="Age"
              placeholder="--"
              inputMode="numeric"
              maxLength={3}
              value={form.age}
              onChangeText={(typed) => onChange(withTypedAge(form, typed))}
            />
          </Column>
        </Row>
      </Column>
      <ChipSelect
        label="Gender"
        options={GENDERS}
        value={form.gender}
        onChange={(gender) => onChange({ gender })}
      />
    </Column>
  );
}

const Title = ({ text }: { text: string }) => <SectionTitle title={text} />;
