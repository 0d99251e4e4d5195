import { useRef } from 'react';

import { fetchChartRow, type ChartRow } from '@/api/charts/chart';
import { typedAge } from '@/api/charts/rules/birthDates';
import { isNameless } from '@/api/charts/rules/demographics';
import { fieldDraftOf } from '@/api/charts/uncharted';
import {
  createFieldChart,
  fieldChartById,
  newFieldChartIds,
  toFieldChart,
  updateFieldChart,
  type FieldChartPatch,
  type FieldChartRecord,
} from '@/api/crew/fieldChart';
import { Column } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Icon } from '@/components/basics/Icon';
import { Section } from '@/components/basics/SectionTitle';
import { Text } from '@/components/basics/Text';
import { TextEditorRow } from '@/components/editors/TextEditorRow';
import { ChipSelect } from '@/components/fields/ChipSelect';
import { FormFields } from '@/components/forms/FormFields';
import { useForm, type Form } from '@/components/forms/useForm';
import { Columns } from '@/components/screen/Columns';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { NotLoaded } from '@/components/states/NotLoaded';
import { Remark } from '@/components/states/Remark';
import { joinTeam } from '@/contexts/charts/entries';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useBlockAutoReload } from '@/contexts/useBlockAutoReload';
import type { LegacyUserId } from '@/lib/ids';
import type { ScreenProps } from '@/lib/navigation/routes';
import { useLastKnown } from '@/lib/state/useLastKnown';
import { changed } from '@/services/data/reads';
import { spacing } from '@/theme/tokens';

import type { FieldOpsRoutes } from '../routes';

type Values = Required<FieldChartPatch>;

const LABELS: Record<keyof Values, string> = {
  patientName: 'Patient Name',
  patientAge: 'Age',
  patientSex: 'Sex',
  chiefComplaint: 'Chief Complaint',
  generalImpression: 'General Impression',
  treatmentNotes: 'Treatment Notes',
};

const SEXES = ['Male', 'Female', 'Non-binary', 'Unknown'];

/** The short chart that a unit keeps of its patient until a tent takes over. */
export function FieldChartScreen({ route, navigation }: ScreenProps<FieldOpsRoutes, 'FieldChart'>) {
  const { chartId, userId, chiefComplaint = '', ...call } = route.params;
  const isNew = !chartId;
  const loaded = useLoaded(chartId ? fieldChartById(chartId) : null);
  // The form stays with its patient, even if the tent discharges them meanwhile.
  const chart = useLastKnown(loaded.data);
  const asRead = useRef<ChartRow>(undefined);
  useBlockAutoReload();

  const form = useForm<Values>(
    isNew ? { ...valuesOf(null), chiefComplaint } : chart === undefined ? undefined : valuesOf(chart),
    async (changes, values, id) => {
      const patientSex = values.patientSex === 'Unknown' ? '' : values.patientSex;
      // Only changed fields are sent, so that the tent's own entries stay.
      if (chartId) await updateFieldChart(chartId, changes, asRead.current);
      else await createFieldChart({ ...call, userId, ...values, patientSex }, newFieldChartIds(id));
      changed('charts');
    },
    {
      shared: ['generalImpression', 'treatmentNotes'],
      labels: LABELS,
      async readAgain() {
        const now = chartId ? await readToWrite(chartId, userId) : null;
        asRead.current = now ?? undefined;
        return now && valuesOf(toFieldChart(now));
      },
      draftKey: fieldDraftOf(call.incidentId, chartId),
      isNew,
      // A completed chart takes no changes until somebody opens it again elsewhere. So they can wait on the phone.
      question: { canWait: !isNew },
      failureTitle: 'Error',
      failureMessage: `Failed to ${isNew ? 'create' : 'update'} chart. Please try again.`,
      then: navigation.goBack,
    },
  );

  const save = () => (chart && !form.hasChanges ? navigation.goBack() : void form.save());

  return (
    <Screen
      maxWidth={FRAME_WIDTHS.wide}
      oldSince={loaded.oldSince}
      header={<ScreenHeader title={isNew ? 'Start Field Chart' : 'Edit Chart'} onBack={navigation.goBack} />}
      footer={
        form.values && <Button label={isNew ? 'Create' : 'Update'} busy={form.isSaving} onPress={save} />
      }
    >
      {chart?.isToGo && (
        <Remark icon="trash-outline" color="destructive" isStrong>
          This chart is marked for deletion. The patient may have another.
        </Remark>
      )}
      {form.values ? (
        <FormFields isSaving={form.isSaving}>
          <Fields form={form} values={form.values} isNew={isNew} />
        </FormFields>
      ) : (
        <NotLoaded {...loaded} />
      )}
    </Screen>
  );
}

/** Reads a chart to change it. Its writers join the care team, to open it after the patient has left their unit. */
async function readToWrite(chartId: string, userId: LegacyUserId): Promise<ChartRow | null> {
  const now = await fetchChartRow(chartId);
  if (now?.patient_care_team.includes(userId)) return now;
  await joinTeam(chartId, userId);
  return fetchChartRow(chartId);
}

function valuesOf(chart: FieldChartRecord | null): Values {
  const name = chart?.patientRecord ?? '';
  return {
    patientName: isNameless(name) ? '' : name,
    patientAge: chart?.patientAge ?? '',
    patientSex: chart?.patientSex || 'Unknown',
    chiefComplaint: chart?.chiefComplaint ?? '',
    generalImpression: chart?.generalImpression ?? '',
    treatmentNotes: chart?.treatmentNotes ?? '',
  };
}

interface FieldsProps {
  form: Form<Values>;
  values: Values;
  isNew: boolean;
}

function Fields({ form, values, isNew }: FieldsProps) {
  const field = (name: keyof Values) => ({
    fieldKey: name,
    label: LABELS[name],
    value: values[name],
    onEdited: (text: string) => form.set(name, text),
  });
  return (
    <Columns most={2} gapY={spacing.lg}>
      <Section title="Patient Demographics">
        <TextEditorRow
          placeholder="First Last (optional)"
          icon="person-outline"
          multiline={false}
          autoCorrect={false}
          {...field('patientName')}
        />
        <TextEditorRow
          placeholder="--"
          icon="calendar-outline"
          multiline={false}
          keyboardType="numeric"
          maxLength={3}
          {...field('patientAge')}
          onEdited={(typed) => form.set('patientAge', typedAge(typed).replace('.', ''))}
        />
        <ChipSelect
          label={LABELS.patientSex}
          options={SEXES}
          isKept
          value={values.patientSex}
          onChange={(sex) => form.set('patientSex', sex)}
        />
      </Section>
      <Section title="Clinical">
        <TextEditorRow
          placeholder="e.g., ALTMEN, INJURY, SEIZURE"
          icon="medkit-outline"
          {...field('chiefComplaint')}
        />
        <TextEditorRow
          placeholder="Initial assessment / field impression..."
          icon="document-text-outline"
          multiline
          maxPreviewLines={3}
          {...field('generalImpression')}
        />
        <TextEditorRow
          placeholder="Field treatments, RMAs, interventions..."
          icon="clipboard-outline"
          multiline
          maxPreviewLines={3}
          {...field('treatmentNotes')}
        />
        <Column gap="sm" style={{ flexDirection: 'row' }}>
          <Icon name="information-circle-outline" size={20} color="iconSecondary" />
          <Text fill size="label" color="textSecondary">
            {isNew
              ? 'A wristband QR code will be generated for this chart. Use the Transfer button to show it when handing off the patient.'
              : 'Updates are saved to the chart. The triage nurse will see your notes when they scan the wristband QR.'}
          </Text>
        </Column>
      </Section>
    </Columns>
  );
}
