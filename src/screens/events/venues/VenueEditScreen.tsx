import { DIVISIONS } from '@/api/divisions';
import { usStates, type UsState } from '@/api/usStates';
import { managedVenue } from '@/api/venues/managed';
import { Column } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Card } from '@/components/basics/Card';
import { Section } from '@/components/basics/SectionTitle';
import { Text } from '@/components/basics/Text';
import { usePicker } from '@/components/editors/usePicker';
import { EditableRow } from '@/components/fields/EditableRow';
import { RecipientList } from '@/components/fields/RecipientList';
import { FormFields } from '@/components/forms/FormFields';
import { TextRow } from '@/components/forms/TextRow';
import type { Form } from '@/components/forms/useForm';
import { ListRow } from '@/components/lists/ListRow';
import { RowGroup } from '@/components/lists/RowGroup';
import { SwitchRow } from '@/components/lists/SwitchRow';
import { forSchedulers } from '@/components/scheduling/forSchedulers';
import { FormColumns } from '@/components/screen/Columns';
import { Screen } from '@/components/screen/Screen';
import { DeletedMeanwhile } from '@/components/states/DeletedMeanwhile';
import { EmptyState } from '@/components/states/EmptyState';
import { NotLoaded } from '@/components/states/NotLoaded';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useAppHeader } from '@/contexts/shell/useAppHeader';
import { useHiddenTabBar } from '@/contexts/shell/useHiddenTabBar';
import type { ScreenProps } from '@/lib/navigation/routes';
import { showAlert } from '@/services/alert';

import type { EventRoutes } from '../routes';
import { locationPicker, venueTypePicker } from './pickers';
import { useVenueForm, type VenueValues } from './useVenueForm';

/** Makes a venue or changes one. */
export const VenueEditScreen = forSchedulers(function VenueEditor({
  route,
  navigation,
}: ScreenProps<EventRoutes, 'VenueEdit'>) {
  const { venueId, returnFieldKey } = route.params;
  const isNew = venueId === null;
  useAppHeader({ title: isNew ? 'New Venue' : 'Edit Venue', back: navigation.goBack, action: null });
  useHiddenTabBar();
  const loaded = useLoaded(isNew ? null : managedVenue(venueId));
  const { data: stored } = loaded;
  const { form, takePlace } = useVenueForm({ venueId, stored, returnFieldKey, onSaved: navigation.goBack });
  const pickPlace = usePicker(locationPicker, 'location', takePlace);
  const { values } = form;

  if (!values) {
    return (
      <Screen>
        <NotLoaded {...loaded} empty={<EmptyState icon="business-outline" title="Venue not found" />} />
      </Screen>
    );
  }

  function save() {
    if (values?.name.trim()) void form.save();
    else showAlert('Missing name', 'Venue name is required.');
  }

  const { streetAddress, city } = values;
  return (
    <Screen
      footer={
        <>
          {form.isGone && <DeletedMeanwhile />}
          <Button
            label={isNew ? 'Create Venue' : 'Save Changes'}
            busy={form.isSaving}
            disabled={form.isGone || (!isNew && !form.hasChanges)}
            onPress={save}
          />
        </>
      }
    >
      <FormFields isSaving={form.isSaving}>
        <FormColumns areRows>
          <TextRow
            form={form}
            name="name"
            label="Name"
            placeholder="Required"
            maxPreviewLines={1}
            {...SHORT}
          />
          <LocationRow
            values={values}
            onPress={() =>
              pickPlace({
                title: 'Search Location',
                initialQuery: streetAddress
                  ? [streetAddress, city].filter(Boolean).join(', ')
                  : values.name || city,
              })
            }
          />
        </FormColumns>
        <Details form={form} values={values} />
        <Section title="Reports">
          <Card>
            <Text size="label" color="textSecondary">
              Default report recipients. Auto-added when an event at this venue turns on Scheduled Progress
              Reports — admins can still adjust per event.
            </Text>
            <RecipientList
              value={values.reportRecipients}
              onChange={(addresses) => form.set('reportRecipients', addresses)}
            />
          </Card>
        </Section>
        <Access
          form={form}
          values={values}
          onManageList={() =>
            isNew
              ? showAlert('Save first', 'Save the venue before managing authorized personnel.')
              : navigation.navigate('VenueAuthorizedPersonnel', {
                  venueBubbleId: venueId,
                  venueName: values.name,
                })
          }
          isNew={isNew}
        />
      </FormFields>
    </Screen>
  );
});

const SHORT = { multiline: false, maxLength: 100 };

function LocationRow({ values, onPress }: { values: VenueValues; onPress: () => void }) {
  const { data: states } = useLoaded(usStates());
  const { streetAddress, city, state, zipCode } = values;
  const town = [city, stateLabel(state, states)].filter(Boolean).join(', ');
  return (
    <EditableRow
      label="Location"
      value={[streetAddress, town, zipCode].filter(Boolean).join(' · ')}
      placeholder="Search address or venue"
      onPress={onPress}
    />
  );
}

function stateLabel(state: string, states: UsState[] = []): string {
  const known = states.find(({ id, abbreviation }) => state === id || state === abbreviation);
  return known ? `${known.abbreviation} — ${known.name}` : state;
}

interface PartProps {
  form: Form<VenueValues>;
  values: VenueValues;
}

function Details({ form, values }: PartProps) {
  const pickType = usePicker(venueTypePicker, 'type', (type) => form.set('type', type));
  const optional = { form, placeholder: 'Optional' };

  function chooseDivision() {
    const choose = (division: string) => () => form.set('division', division);
    showAlert('Division', 'Select the operating division for this venue.', [
      ...DIVISIONS.map(({ label, value }) => ({ text: label, onPress: choose(value) })),
      { text: 'Cancel', style: 'cancel' },
    ]);
  }

  return (
    <Section title="Details">
      <FormColumns areRows>
        <EditableRow
          label="Type"
          value={values.type}
          placeholder="Tap to choose"
          onPress={() => pickType({ currentType: values.type })}
        />
        <EditableRow
          label="Division"
          value={values.division || DIVISIONS[0].value}
          placeholder="e.g. Halvoric"
          onPress={chooseDivision}
        />
        <TextRow {...optional} {...SHORT} name="mainPocName" label="POC Name" />
        <TextRow {...optional} {...SHORT} name="mainPocPhone" label="POC Phone" keyboardType="phone-pad" />
        <TextRow {...optional} {...SHORT} name="w3w" label="what3words" />
        <TextRow {...optional} name="notes" label="Notes" multiline maxLength={1000} maxPreviewLines={3} />
      </FormColumns>
    </Section>
  );
}

interface AccessProps extends PartProps {
  isNew: boolean;
  onManageList: () => void;
}

function Access({ form, values, isNew, onManageList }: AccessProps) {
  const { isRestricted, active } = values;
  return (
    <Column gap="sm">
      <RowGroup title="Access">
        <SwitchRow
          title={isRestricted ? 'Restricted Venue' : 'Open to all eligible staff'}
          subtitle={
            isRestricted
              ? 'Only authorized personnel can see and claim open shifts here.'
              : 'Any staff matching division and role requirements can bid.'
          }
          value={isRestricted}
          onValueChange={(on) => form.set('isRestricted', on)}
        />
        {isRestricted && (
          <ListRow
            title="Authorized Personnel"
            subtitle={isNew ? 'Save venue first to add staff' : 'Manage list'}
            onPress={onManageList}
          />
        )}
        <SwitchRow
          title={active ? 'Active' : 'Inactive'}
          subtitle={
            active
              ? 'Visible in venue pickers and event creation.'
              : 'Hidden from pickers. Existing events keep their venue link.'
          }
          value={active}
          onValueChange={(on) => form.set('active', on)}
        />
      </RowGroup>
    </Column>
  );
}
