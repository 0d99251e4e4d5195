import { useNavigation, useRoute, type RouteProp } from '@react-navigation/native';

import { createUnitRecord, updateUnitRecord, type UnitRecord } from '@/api/dispatch/unitRecords';
import { eventUnits, fetchCrewMembers, type CadUnit, type CrewMember } from '@/api/dispatch/units';
import { Column, Row } from '@/components/basics/Box';
import { Avatar } from '@/components/basics/Avatar';
import { Text } from '@/components/basics/Text';
import { TextRoom } from '@/components/basics/TextRoom';
import { DropdownField } from '@/components/fields/DropdownField';
import { FormField } from '@/components/fields/FormField';
import { FormFields } from '@/components/forms/FormFields';
import { useForm, type Form } from '@/components/forms/useForm';
import { Columns } from '@/components/screen/Columns';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { SectionCard } from '@/components/screen/SectionCard';
import { DeletedMeanwhile } from '@/components/states/DeletedMeanwhile';
import { EmptyState } from '@/components/states/EmptyState';
import { NotLoaded } from '@/components/states/NotLoaded';
import { LoadingState } from '@/components/states/LoadingState';
import { useLoaded } from '@/contexts/data/useLoaded';
import type { LegacyUserId } from '@/lib/ids';
import { showAlert } from '@/services/alert';
import type { Read } from '@/services/data/reads';

import type { DispatchRoutes } from '../routes';

import { UnitChip } from './UnitChip';
import { ASSET_TYPES, STATUSES, UNIT_TYPES } from './unitChoices';

const NEW_UNIT: UnitRecord = {
  identifier: '',
  unitType: UNIT_TYPES[0]!,
  assetType: ASSET_TYPES[0]!,
  status: 'Available',
  post: '',
};

const toRecord = (unit: CadUnit): UnitRecord => ({
  identifier: unit.unitIdSearchable,
  unitType: unit.unitType || NEW_UNIT.unitType,
  assetType: unit.assetType || NEW_UNIT.assetType,
  status: unit.status || NEW_UNIT.status,
  post: unit.post ?? '',
});

const crewNamed = (ids: LegacyUserId[]): Read<CrewMember[]> => ({
  name: ['unit-crew', ...ids],
  load: () => fetchCrewMembers(ids),
});

/** Makes a unit for an event, or changes one. */
export function UnitDetailScreen() {
  const navigation = useNavigation();
  const { unitId, eventId, eventName } = useRoute<RouteProp<DispatchRoutes, 'UnitDetail'>>().params;
  const isNew = !unitId;
  const units = useLoaded(isNew ? null : eventUnits(eventId));
  const unit = units.data && (units.data.find(({ id }) => id === unitId) ?? null);
  const form = useForm<UnitRecord, string>(
    isNew ? NEW_UNIT : unit && toRecord(unit),
    async (changes, changed) => {
      await (isNew ? createUnitRecord(eventId, changed) : updateUnitRecord(unitId, changes));
      return changed.identifier;
    },
    {
      failureTitle: 'Error',
      failureMessage: `Failed to ${isNew ? 'create' : 'update'} unit`,
      success: (callSign) => ['Success', isNew ? `Unit ${callSign} created` : 'Unit updated'],
      then: isNew ? navigation.goBack : undefined,
    },
  );
  const { values } = form;
  const save = () =>
    values?.identifier.trim() ? void form.save() : showAlert('Validation', 'Unit ID is required');

  return (
    <Screen
      maxWidth={FRAME_WIDTHS.wide}
      oldSince={units.oldSince}
      header={
        <ScreenHeader
          title={isNew ? 'Add Unit' : 'Unit Detail'}
          subtitle={eventName}
          onBack={() => navigation.goBack()}
          rightLabel="Save"
          rightDisabled={!isNew && !form.canSave}
          rightBusy={form.isSaving}
          onRightPress={save}
        />
      }
      footer={form.isGone && <DeletedMeanwhile />}
    >
      {values ? (
        <FormFields isSaving={form.isSaving} gap="md">
          <Identity values={values} form={form} isNew={isNew} />
          <Columns most={2}>
            <SectionCard title="Configuration">
              <Choice form={form} name="unitType" label="Unit Type" options={UNIT_TYPES} />
              <Choice form={form} name="assetType" label="Asset Type" options={ASSET_TYPES} />
              <Choice form={form} name="status" label="Status" options={STATUSES} />
            </SectionCard>
            <Column gap="md">
              <SectionCard title="Post">
                <FormField
                  label="Post"
                  hidesLabel
                  placeholder="Set staging / post location"
                  {...form.field('post')}
                />
              </SectionCard>
              <Crew ids={unit?.crew ?? []} isNew={isNew} />
              {unit && <Stats unit={unit} />}
            </Column>
          </Columns>
        </FormFields>
      ) : (
        <NotLoaded
          {...units}
          failedMessage="Failed to load unit details"
          placeholder={<LoadingState label="Loading unit..." />}
          empty={<EmptyState icon="car-outline" title="Unit not found" />}
        />
      )}
    </Screen>
  );
}

interface IdentityProps {
  values: UnitRecord;
  form: Form<UnitRecord>;
  isNew: boolean;
}

/** The unit as the form describes it, also before it is saved. */
function Identity({ values, form, isNew }: IdentityProps) {
  const { identifier, unitType, assetType, status } = values;
  const shownStatus = !isNew && status !== 'OOS - Logged Off' ? status : '';
  return (
    <SectionCard>
      <Row wrap gap="md">
        <UnitChip callSign={identifier || 'ID'} unitType={unitType} status={status} />
        <TextRoom>
          <Text size="action" weight="semiBold">
            {unitType}
          </Text>
          <Text color="textSecondary">{[assetType, shownStatus].filter(Boolean).join(' · ')}</Text>
        </TextRoom>
      </Row>
      {isNew && (
        <FormField
          label="Unit ID"
          placeholder="ID"
          autoCapitalize="characters"
          autoCorrect={false}
          {...form.field('identifier')}
        />
      )}
    </SectionCard>
  );
}

interface ChoiceProps {
  form: Form<UnitRecord>;
  name: keyof UnitRecord;
  label: string;
  options: readonly string[];
}

/** A value that isn't among the options stays until another is chosen. */
function Choice({ form, name, label, options }: ChoiceProps) {
  const value = form.values![name];
  const offered = options.includes(value) ? options : [value, ...options];
  return (
    <DropdownField
      label={label}
      options={offered.map((option) => ({ value: option, label: option }))}
      value={value}
      onValueChange={(chosen) => form.set(name, chosen)}
    />
  );
}

function Crew({ ids, isNew }: { ids: LegacyUserId[]; isNew: boolean }) {
  const crew = useLoaded(ids.length > 0 ? crewNamed(ids) : null);
  const nobody = isNew ? 'Save unit first, then assign crew' : 'No crew assigned';
  return (
    <SectionCard title={`Crew (${ids.length})`}>
      {ids.length === 0 && <Text color="textSecondary">{nobody}</Text>}
      {crew.failed && <Text color="textSecondary">The names could not be loaded.</Text>}
      <Column gap="md">
        {crew.data?.map((member) => (
          <PersonLine key={member.id} {...member} />
        ))}
      </Column>
    </SectionCard>
  );
}

function PersonLine({ name, role }: CrewMember) {
  return (
    <Row gap={12}>
      <Avatar name={name} size={40} />
      <Column fill>
        <Text weight="semiBold">{name}</Text>
        {role !== '' && (
          <Text size="note" color="textSecondary">
            {role}
          </Text>
        )}
      </Column>
    </Row>
  );
}

function Stats({ unit }: { unit: CadUnit }) {
  return (
    <SectionCard title="Stats" gap="sm">
      <Row>
        <Text fill>Responses</Text>
        <Text weight="semiBold">—</Text>
      </Row>
      <Row>
        <Text fill>Meals</Text>
        <Text weight="semiBold">{unit.mealCounter}</Text>
      </Row>
    </SectionCard>
  );
}
