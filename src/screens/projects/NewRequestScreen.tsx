import { useState } from 'react';

import { createRequest, type NewRequestInput, type RequestedDay } from '@/api/projects/request';
import { usStates } from '@/api/usStates';
import { Column, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { IconButton } from '@/components/basics/IconButton';
import { SectionTitle } from '@/components/basics/SectionTitle';
import { Text } from '@/components/basics/Text';
import { TextButton } from '@/components/basics/TextButton';
import { DayRow } from '@/components/editors/PickedRows';
import { DropdownField } from '@/components/fields/DropdownField';
import { FormField } from '@/components/fields/FormField';
import { Stepper } from '@/components/fields/Stepper';
import { FormFields } from '@/components/forms/FormFields';
import { useForm } from '@/components/forms/useForm';
import { Columns, FormColumns } from '@/components/screen/Columns';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { SectionCard } from '@/components/screen/SectionCard';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useAuth } from '@/contexts/session/AuthProvider';
import type { ScreenProps } from '@/lib/navigation/routes';
import { formatCalendarDay } from '@/lib/time/days';
import { dateKeyInTz, formatHourMinute24 } from '@/lib/time/time24';
import { showAlert } from '@/services/alert';

import { forProjectHub } from './access';
import type { ProjectRoutes } from './routes';

/** Two fields of this width fit beside each other on the narrowest phone. */
const FIELD_WIDTH = 130;
/** Wide enough to see a whole phone number while it is typed. */
const TYPED_WIDTH = 165;

const toOption = (value: string) => ({ value, label: value });
const EVENT_TYPES = [
  'Concert',
  'Festival',
  'Sporting Event',
  'Corporate Event',
  'Film/TV Production',
  'Private Event',
  'Marathon/Race',
  'Other',
].map(toOption);
const SERVICES = [
  'EMT',
  'Paramedic',
  'Nurse (RN)',
  'Physician',
  'EMT Supervisor',
  'Dispatcher',
  'BLS Ambulance',
  'ALS Ambulance',
  'Lifeguard',
  'Set Medic',
  'Suggest Coverage',
].map(toOption);
const TIMES = Array.from({ length: 48 }, (_, half) =>
  toOption(formatHourMinute24(Math.floor(half / 2), (half % 2) * 30)),
);

const newService = () => ({ serviceName: 'EMT', quantity: 1 });
const newDay = (): RequestedDay => ({
  date: dateKeyInTz(new Date()),
  startTime: '07:00',
  endTime: '19:00',
  services: [newService()],
});

const emptyRequest = (): NewRequestInput => ({
  projectName: '',
  company: '',
  stateCode: '',
  venueName: '',
  venueAddress: '',
  projectType: '',
  expectedAttendance: '',
  requesterName: '',
  onSiteContactName: '',
  onSiteContactPhone: '',
  billingName: '',
  billingPhone: '',
  billingEmail: '',
  billingAddress: '',
  notes: '',
  dates: [newDay()],
});

export const NewRequestScreen = forProjectHub(RequestForm);

/** Records what a client has asked for. */
function RequestForm({ navigation }: ScreenProps<ProjectRoutes, 'NewRequest'>) {
  const { user, userProfile } = useAuth();
  const [start] = useState(emptyRequest);
  const form = useForm(
    start,
    async (_, values, id) => {
      if (!values.projectName.trim()) {
        showAlert('Required', 'Please enter a project name.');
        return false;
      }
      return createRequest(
        { ...trimmed(values), requesterName: userProfile?.fullName ?? '' },
        id,
        user?.token,
      );
    },
    {
      draftKey: 'new client request',
      isNew: true,
      failureTitle: 'Error',
      failureMessage: 'Failed to create request. Please try again.',
      then: (projectId) =>
        showAlert('Success', 'Request created!', [
          { text: 'View Project', onPress: () => navigation.replace('ProjectDetail', { projectId }) },
        ]),
    },
  );
  const states = useLoaded(usStates()).data ?? [];
  const { dates, stateCode, projectType } = form.values!;
  const setDay = (index: number, day: RequestedDay | null) => form.set('dates', replaced(dates, index, day));

  return (
    <Screen
      header={<ScreenHeader title="New Request" onBack={navigation.goBack} />}
      footer={
        <Button
          icon="paper-plane-outline"
          label="Submit Request"
          busy={form.isSaving}
          onPress={() => void form.save()}
        />
      }
    >
      <FormFields isSaving={form.isSaving}>
        <SectionCard title="Project Details">
          <FormColumns>
            <FormField
              label="Project / Event Name *"
              placeholder="e.g., Summer Music Festival"
              {...form.field('projectName')}
            />
            <FormField
              label="Company / Client"
              placeholder="Client company name"
              {...form.field('company')}
            />
          </FormColumns>
          <Columns least={FIELD_WIDTH} most={2}>
            <DropdownField
              label="State"
              placeholder="Select state"
              options={states.map(({ abbreviation, name }) => ({
                value: abbreviation,
                label: `${abbreviation} — ${name}`,
              }))}
              value={stateCode}
              onValueChange={(code) => form.set('stateCode', code)}
            />
            <DropdownField
              label="Event Type"
              placeholder="Select type"
              options={EVENT_TYPES}
              value={projectType}
              onValueChange={(type) => form.set('projectType', type)}
            />
          </Columns>
          <FormColumns>
            <FormField label="Venue Name" placeholder="Venue name" {...form.field('venueName')} />
            <FormField label="Venue Address" placeholder="Full address" {...form.field('venueAddress')} />
          </FormColumns>
          <FormField
            label="Expected Attendance"
            placeholder="e.g., 5000"
            inputMode="numeric"
            {...form.field('expectedAttendance')}
          />
        </SectionCard>

        <SectionTitle
          title="Dates & Services"
          action={<TextButton label="Add Date" onPress={() => form.set('dates', [...dates, newDay()])} />}
        />
        {dates.map((day, index) => (
          <DayCard
            key={index}
            title={`Date ${index + 1}`}
            day={day}
            onChange={(changed) => setDay(index, changed)}
            onRemove={dates.length > 1 ? () => setDay(index, null) : undefined}
          />
        ))}

        <SectionCard title="On-Site Contact">
          <Columns least={TYPED_WIDTH} most={2}>
            <FormField label="Name" placeholder="Contact name" {...form.field('onSiteContactName')} />
            <FormField
              label="Phone"
              placeholder="Phone"
              inputMode="tel"
              {...form.field('onSiteContactPhone')}
            />
          </Columns>
        </SectionCard>
        <SectionCard title="Billing">
          <Columns least={TYPED_WIDTH} most={2}>
            <FormField label="Name" placeholder="Billing name" {...form.field('billingName')} />
            <FormField label="Phone" placeholder="Phone" inputMode="tel" {...form.field('billingPhone')} />
          </Columns>
          <FormField
            label="Email"
            placeholder="billing@company.com"
            inputMode="email"
            autoCapitalize="none"
            {...form.field('billingEmail')}
          />
          <FormField label="Address" placeholder="Billing address" {...form.field('billingAddress')} />
        </SectionCard>
        <FormField label="Notes" multiline placeholder="Additional notes..." {...form.field('notes')} />
      </FormFields>
    </Screen>
  );
}

function trimmed({ dates, ...texts }: NewRequestInput): NewRequestInput {
  const fields = Object.entries(texts).map(([name, text]) => [name, text.trim()]);
  return {
    ...(Object.fromEntries(fields) as typeof texts),
    dates: dates.map((day) => ({ ...day, services: day.services.filter(({ quantity }) => quantity > 0) })),
  };
}

/** The list with another item at this place, or without it if the item is null. */
function replaced<Item>(items: readonly Item[], place: number, item: Item | null): Item[] {
  return items.flatMap((old, index) => (index !== place ? [old] : item ? [item] : []));
}

interface DayCardProps {
  title: string;
  day: RequestedDay;
  onChange: (day: RequestedDay) => void;
  onRemove?: () => void;
}

function DayCard({ title, day, onChange, onRemove }: DayCardProps) {
  const setService = (index: number, service: RequestedDay['services'][number] | null) =>
    onChange({ ...day, services: replaced(day.services, index, service) });
  return (
    <SectionCard>
      <Row gap="md">
        <Text fill weight="semiBold">
          {title}
        </Text>
        {onRemove && (
          <IconButton icon="trash-outline" color="destructive" label={`Remove ${title}`} onPress={onRemove} />
        )}
      </Row>
      <DayRow
        label="Date"
        icon="calendar-outline"
        value={formatCalendarDay(day.date, 'Jan 5, 2026')}
        title={title}
        at={new Date(`${day.date}T12:00`)}
        onPick={(date) => onChange({ ...day, date: dateKeyInTz(date) })}
      />
      <Columns least={FIELD_WIDTH} most={2}>
        <DropdownField
          label="Start"
          options={TIMES}
          value={day.startTime}
          onValueChange={(startTime) => onChange({ ...day, startTime })}
        />
        <DropdownField
          label="End"
          options={TIMES}
          value={day.endTime}
          onValueChange={(endTime) => onChange({ ...day, endTime })}
        />
      </Columns>
      {day.services.map((service, index) => (
        <Column key={index} gap="xs">
          <DropdownField
            label={index === 0 ? 'Services' : `Service ${index + 1}`}
            options={SERVICES}
            value={service.serviceName}
            onValueChange={(serviceName) => setService(index, { ...service, serviceName })}
          />
          <Row gap="sm">
            <Column fill>
              <Stepper
                label="How many"
                display={String(service.quantity)}
                value={service.quantity}
                min={0}
                max={Infinity}
                onChange={(quantity) => setService(index, { ...service, quantity })}
              />
            </Column>
            {day.services.length > 1 && (
              <IconButton
                icon="close"
                label={`Remove ${service.serviceName}`}
                onPress={() => setService(index, null)}
              />
            )}
          </Row>
        </Column>
      ))}
      <TextButton
        label="Add Service"
        onPress={() => onChange({ ...day, services: [...day.services, newService()] })}
      />
    </SectionCard>
  );
}
