import { useNavigation } from '@react-navigation/native';
import type { ReactNode } from 'react';

import { addToCareTeam } from '@/api/charts/careTeam';
import type { NativeChart } from '@/api/charts/chart';
import { formatDobUS } from '@/api/charts/rules/birthDates';
import {
  demographicsOf,
  demographicsPatch,
  isMinorPatient,
  withAge,
  withDob,
  type Demographics,
} from '@/api/charts/rules/demographics';
import { Column } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Text } from '@/components/basics/Text';
import { TextEditorRow } from '@/components/editors/TextEditorRow';
import { useEditedField } from '@/components/editors/useEditedField';
import { ChipSelect } from '@/components/fields/ChipSelect';
import { EditableRow } from '@/components/fields/EditableRow';
import { FormFields } from '@/components/forms/FormFields';
import { useForm } from '@/components/forms/useForm';
import { FormColumns } from '@/components/screen/Columns';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { useChart } from '@/contexts/charts/ChartProvider';
import { useAuth } from '@/contexts/session/AuthProvider';
import { useBlockAutoReload } from '@/contexts/useBlockAutoReload';
import type { ScreenProps } from '@/lib/navigation/routes';
import { messageOf } from '@/lib/text/errorText';
import { tint } from '@/theme/tint';
import { spacing } from '@/theme/tokens';

import { pickedDob } from '../intake/pickers/pickerResults';
import { entryKey } from '../entry/draftKeys';
import { useChartAsRead } from '../entry/useChartAsRead';
import { LoadedChart } from '../LoadedChart';
import type { ChartRoutes } from '../routes';

const SEXES = ['Male', 'Female', 'Unknown'];
const ALLERGY_SHORTCUTS = ['NKDA', 'Unknown'];
const PATIENT_TYPES = ['guest', 'talent', 'staff', 'public'];
const PATIENT_TYPE_LABELS = ['Guest', 'Talent', 'Staff', 'Public'];

const LABELS = {
  firstName: 'First Name',
  lastName: 'Last Name',
  age: 'Age',
  dob: 'Date of Birth',
  sex: 'Sex',
  chiefComplaint: 'Chief Complaint',
  allergies: 'Allergies',
  patientType: 'Patient Type',
};

const inWords = (patient: Demographics): Demographics => ({
  ...patient,
  dob: formatDobUS(patient.dob),
  patientType: PATIENT_TYPE_LABELS[PATIENT_TYPES.indexOf(patient.patientType)] ?? patient.patientType,
});

/** Corrects who the patient is. */
export function EditDemographicsScreen({ route, navigation }: ScreenProps<ChartRoutes, 'EditDemographics'>) {
  return (
    <LoadedChart chartId={route.params.chartId} title="Edit Demographics" onBack={navigation.goBack}>
      {(chart) => <EditDemographicsForm chart={chart} />}
    </LoadedChart>
  );
}

function EditDemographicsForm({ chart }: { chart: NativeChart }) {
  const { goBack, navigate } = useNavigation();
  const { user } = useAuth();
  const { isCompleted, oldSince } = useChart();
  useBlockAutoReload();
  const { readAgain, patchAsRead } = useChartAsRead(chart, demographicsOf);
  const form = useForm(
    demographicsOf(chart),
    async (changes, values) => {
      if (user?.userId && !chart.patientCareTeam.includes(user.userId)) {
        // Some users may edit a chart without being on its care team, so saving goes on if this fails.
        await addToCareTeam(chart.id, user.userId).catch((error) =>
          console.warn('[EditDemographicsScreen] addToCareTeam failed:', messageOf(error)),
        );
      }
      await patchAsRead(demographicsPatch(changes, values, chart.patientRecord));
    },
    {
      draftKey: entryKey('demographics', chart.id),
      labels: LABELS,
      inWords,
      // Name, age, date of birth and sex are saved together, so colleagues' changes must be read first.
      readAgain,
      mustWait: isCompleted,
      failureTitle: 'Could not save demographics',
      failureMessage: 'Unknown error',
      failureAdvice: 'If this keeps happening, take a screenshot and message support.',
      then: goBack,
    },
  );
  const values = form.values!;

  const { change } = form;
  useEditedField('dob', (dob) => change(withDob(dob)), pickedDob);

  return (
    <Screen
      maxWidth={FRAME_WIDTHS.wide}
      oldSince={oldSince}
      header={<ScreenHeader title="Edit Demographics" subtitle={chart.patientRecord} onBack={goBack} />}
      footer={
        <Button
          label="Save Changes"
          busy={form.isSaving}
          disabled={isCompleted}
          onPress={() => (form.hasChanges ? void form.save() : goBack())}
        />
      }
    >
      <FormFields isSaving={form.isSaving}>
        <FormColumns areRows>
          <TextEditorRow
            label="First Name"
            placeholder="Tap to enter first name"
            fieldKey="firstName"
            multiline={false}
            autoCorrect={false}
            value={values.firstName}
            onEdited={(firstName) => change({ firstName })}
          />
          <TextEditorRow
            label="Last Name"
            placeholder="Tap to enter last name"
            fieldKey="lastName"
            multiline={false}
            autoCorrect={false}
            value={values.lastName}
            onEdited={(lastName) => change({ lastName })}
          />
          <TextEditorRow
            label="Age"
            placeholder="Tap to enter age"
            fieldKey="age"
            multiline={false}
            keyboardType="numeric"
            maxLength={3}
            value={values.age}
            onEdited={(age) => change(withAge(age, values.dob))}
          />
          <EditableRow
            label="Date of Birth"
            placeholder="Tap to select date"
            value={formatDobUS(values.dob)}
            onPress={() => navigate('DOBPicker', { currentDob: values.dob })}
          />
          <Field>
            <ChipSelect
              label="Sex"
              options={SEXES}
              color="accent"
              isKept
              value={values.sex}
              onChange={(sex) => change({ sex })}
            />
          </Field>
          <TextEditorRow
            label="Chief Complaint"
            placeholder="Tap to enter chief complaint"
            fieldKey="chiefComplaint"
            multiline
            value={values.chiefComplaint}
            onEdited={(chiefComplaint) => change({ chiefComplaint })}
          />
          <Column gap="sm">
            <TextEditorRow
              label="Allergies"
              placeholder="Tap to enter allergies"
              fieldKey="allergies"
              autoCorrect={false}
              value={values.allergies}
              onEdited={(allergies) => change({ allergies })}
            />
            <Field>
              <ChipSelect
                options={ALLERGY_SHORTCUTS}
                color="accent"
                isKept
                value={values.allergies}
                onChange={(allergies) => change({ allergies })}
              />
            </Field>
          </Column>
          <Field>
            <ChipSelect
              label="Patient Type"
              options={PATIENT_TYPES}
              displayLabels={PATIENT_TYPE_LABELS}
              color="accent"
              isKept
              value={values.patientType}
              onChange={(patientType) => change({ patientType })}
            />
          </Field>
          <MinorLine isMinor={isMinorPatient(values)} />
        </FormColumns>
      </FormFields>
    </Screen>
  );
}

/** Gives a row of chips the same distance as the rows around it. */
const Field = ({ children }: { children: ReactNode }) => (
  <Column style={{ paddingTop: spacing.xs, paddingBottom: spacing.sm }}>{children}</Column>
);

const AMBER = '#f59e0b';

function MinorLine({ isMinor }: { isMinor: boolean }) {
  return (
    <Column
      accessible
      gap="xs"
      pad={12}
      radius="md"
      background={isMinor ? tint(AMBER, '20') : undefined}
      border={isMinor ? AMBER : undefined}
    >
      <Text size="caption" weight="semiBold" color="textSecondary" capitals>
        Minor
      </Text>
      <Text
        weight={isMinor ? 'semiBold' : 'regular'}
        color={isMinor ? 'alert' : 'textQuiet'}
        aria-live="polite"
      >
        {isMinor ? 'Yes — Under 18' : 'No'}
      </Text>
    </Column>
  );
}
