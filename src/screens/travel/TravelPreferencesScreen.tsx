import { useState } from 'react';

import { describeAirport, findAirport, searchAirports } from '@/api/travel/airports';
import {
  myTravel,
  submitTravelPreferences,
  type FlightPreferences,
  type TravelRequest,
} from '@/api/travel/travel';
import { formatEarliest } from '@/api/travel/words';
import { Button } from '@/components/basics/Button';
import { Column } from '@/components/basics/Box';
import { Card } from '@/components/basics/Card';
import { IconButton } from '@/components/basics/IconButton';
import { Section } from '@/components/basics/SectionTitle';
import { Text } from '@/components/basics/Text';
import { TextButton } from '@/components/basics/TextButton';
import { DateTimeRow } from '@/components/editors/DateTimeRow';
import { FormField } from '@/components/fields/FormField';
import { FormFields } from '@/components/forms/FormFields';
import { useForm, type Form } from '@/components/forms/useForm';
import { ListRow } from '@/components/lists/ListRow';
import { RowGroup } from '@/components/lists/RowGroup';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { DeletedMeanwhile } from '@/components/states/DeletedMeanwhile';
import { EmptyState } from '@/components/states/EmptyState';
import { NotLoaded } from '@/components/states/NotLoaded';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useAuth } from '@/contexts/session/AuthProvider';
import { useHideSharedHeader } from '@/contexts/shell/useAppHeader';
import type { ScreenProps } from '@/lib/navigation/routes';
import { useLastKnown } from '@/lib/state/useLastKnown';
import { shortTzLabel } from '@/lib/time/zoneTime';
import { loadNow } from '@/services/data/reads';

import type { TravelTools } from './routes';

/** From where and how early somebody can leave for an event, for whoever books the flight. */
export function TravelPreferencesScreen(props: ScreenProps<TravelTools, 'TravelPreferences'>) {
  useHideSharedHeader();
  const { route, navigation } = props;
  const { requestId } = route.params;
  const userId = useAuth().user?.chatUserId;
  const loaded = useLoaded(userId ? myTravel(userId) : null);
  const { data } = loaded;
  const request = data && (data.find(({ id }) => id === requestId) ?? null);
  const zone = useLastKnown(request)?.eventTz ?? null;
  const form = useForm(
    request && preferencesOf(request),
    (_, values) => submitTravelPreferences(requestId, { ...values, notes: values.notes?.trim() || null }),
    {
      readAgain: async () => {
        const now = (await loadNow(myTravel(userId!))).find(({ id }) => id === requestId);
        return now && preferencesOf(now);
      },
      draftKey: `flight preferences ${requestId}`,
      then: navigation.goBack,
    },
  );
  return (
    <Screen
      header={<ScreenHeader title="Flight preferences" onBack={navigation.goBack} />}
      isFooterMovable
      footer={
        form.isGone ? (
          <DeletedMeanwhile />
        ) : (
          form.values && <Button label="Save" busy={form.isSaving} onPress={() => void form.save()} />
        )
      }
    >
      {form.values ? (
        <FormFields isSaving={form.isSaving}>
          <DepartureAirport form={form} />
          <EarliestTimes form={form} zone={zone} />
          <Section title="Anything else the coordinator should know">
            <FormField
              multiline
              hidesLabel
              label="Anything else the coordinator should know"
              placeholder="e.g. no red-eyes; aisle seat"
              {...form.field('notes')}
            />
          </Section>
        </FormFields>
      ) : (
        <NotLoaded
          {...loaded}
          empty={<EmptyState icon="airplane-outline" title="This trip is over or was cancelled." />}
        />
      )}
    </Screen>
  );
}

const preferencesOf = (request: TravelRequest): FlightPreferences => ({
  airportCode: request.departure_airport_code,
  airportName: request.departure_airport_name,
  airportTz: request.departure_airport_tz,
  outboundEarliestAt: request.traveler_outbound_earliest_at,
  returnEarliestAt: request.traveler_return_earliest_at,
  notes: request.traveler_notes,
});

function DepartureAirport({ form }: { form: Form<FlightPreferences> }) {
  const [searched, setSearched] = useState('');
  const { airportCode: code, airportName: name } = form.values!;
  if (code) {
    // The office may have chosen an airport that isn't in the app's list.
    const airport = findAirport(code);
    return (
      <Section title="Departure airport">
        <Card isRow padY="xs">
          <Text fill weight="semiBold">
            {airport ? describeAirport(airport) : [code, name].filter(Boolean).join(' — ')}
          </Text>
          <IconButton
            icon="close-circle"
            label="Clear airport"
            onPress={() => form.change({ airportCode: null, airportName: null, airportTz: null })}
          />
        </Card>
      </Section>
    );
  }
  const found = searchAirports(searched);
  return (
    <Section title="Departure airport">
      <FormField
        hidesLabel
        label="Departure airport"
        placeholder="Airport (code or city)"
        autoCorrect={false}
        value={searched}
        onChangeText={setSearched}
      />
      {found.length > 0 && (
        <RowGroup>
          {found.map((airport) => (
            <ListRow
              key={airport.code}
              title={describeAirport(airport)}
              onPress={() => {
                form.change({ airportCode: airport.code, airportName: airport.name, airportTz: airport.tz });
                setSearched('');
              }}
            />
          ))}
        </RowGroup>
      )}
    </Section>
  );
}

interface EarliestTimesProps {
  form: Form<FlightPreferences>;
  zone: string | null;
}

function EarliestTimes({ form, zone }: EarliestTimesProps) {
  const { outboundEarliestAt, returnEarliestAt } = form.values!;
  const zoneName = zone ? shortTzLabel(zone, outboundEarliestAt ?? returnEarliestAt) : 'Local';
  return (
    <Section title={`Earliest I can depart · ${zoneName}`}>
      {!zone && (
        <Text size="label" color="alert">
          No event time zone — times are in your device&apos;s local zone.
        </Text>
      )}
      <EarliestTime form={form} zone={zone} name="outboundEarliestAt" label="Outbound" />
      <EarliestTime form={form} zone={zone} name="returnEarliestAt" label="Return" />
    </Section>
  );
}

interface EarliestTimeProps extends EarliestTimesProps {
  name: 'outboundEarliestAt' | 'returnEarliestAt';
  label: string;
}

function EarliestTime({ form, zone, name, label }: EarliestTimeProps) {
  const time = form.values![name];
  return (
    <Column>
      <DateTimeRow
        icon="time-outline"
        title={`${label}: earliest departure`}
        label={label}
        value={time && formatEarliest(time, zone)}
        placeholder="Not set"
        fieldKey={name}
        openAt={time}
        zone={zone}
        minuteStep={1}
        onEdited={(edited) => form.set(name, edited)}
      />
      {time && (
        <TextButton
          size="label"
          label={`Clear ${label.toLowerCase()}`}
          onPress={() => form.set(name, null)}
          style={{ alignSelf: 'flex-start' }}
        />
      )}
    </Column>
  );
}
