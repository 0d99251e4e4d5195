import { useState } from 'react';

import {
  logTravelProfileView,
  saveMyTravelProfile,
  travelerProfile,
  type FrequentFlyerNumber,
  type TravelerProfile,
} from '@/api/travel/travelProfile';
import { Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { IconButton } from '@/components/basics/IconButton';
import { Section } from '@/components/basics/SectionTitle';
import { TextButton } from '@/components/basics/TextButton';
import { TextRoom } from '@/components/basics/TextRoom';
import { FormField } from '@/components/fields/FormField';
import { FormFields } from '@/components/forms/FormFields';
import { useForm } from '@/components/forms/useForm';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { EmptyState } from '@/components/states/EmptyState';
import { NotLoaded } from '@/components/states/NotLoaded';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useAuth } from '@/contexts/session/AuthProvider';
import { useMayChange } from '@/contexts/session/ImpersonationProvider';
import { useHideSharedHeader } from '@/contexts/shell/useAppHeader';
import type { AccountId } from '@/lib/ids';
import type { ScreenProps } from '@/lib/navigation/routes';

import type { TravelTools } from './routes';

/** The user's known traveler number, and their frequent flyer numbers. */
export function TravelProfileScreen({ navigation }: ScreenProps<TravelTools, 'TravelProfile'>) {
  useHideSharedHeader();
  const userId = useAuth().user?.chatUserId;
  // An administrator who sees the app as somebody else may not read the numbers, since the server couldn't record it.
  const mayLook = useMayChange();
  const loaded = useLoaded(userId && mayLook ? travelerProfile(userId) : null);
  const { data } = loaded;
  const form = useForm(
    data,
    (_, { ktn, frequentFlyer }) => saveMyTravelProfile(ktn?.trim() || null, filledIn(frequentFlyer)),
    { then: navigation.goBack },
  );
  return (
    <Screen
      header={<ScreenHeader title="Traveler profile" onBack={navigation.goBack} />}
      isFooterMovable
      footer={form.values && <Button label="Save" busy={form.isSaving} onPress={() => void form.save()} />}
    >
      {!mayLook ? (
        <EmptyState
          icon="lock-closed-outline"
          title="You can't see traveler numbers while viewing as somebody else."
        />
      ) : form.values ? (
        <FormFields isSaving={form.isSaving}>
          <KnownTravelerNumber
            owner={userId!}
            value={form.values.ktn ?? ''}
            onChange={(ktn) => form.set('ktn', ktn || null)}
          />
          <FrequentFlyer
            numbers={form.values.frequentFlyer}
            onChange={(numbers) => form.set('frequentFlyer', numbers)}
          />
        </FormFields>
      ) : (
        <NotLoaded {...loaded} />
      )}
    </Screen>
  );
}

const filledIn = (numbers: FrequentFlyerNumber[]) =>
  numbers
    .map(({ airline, number }) => ({ airline: airline.trim(), number: number.trim() }))
    .filter(({ airline, number }) => airline !== '' && number !== '');

interface KnownTravelerNumberProps {
  owner: AccountId;
  value: string;
  onChange: (value: string) => void;
}

/** The number is hidden from people nearby until the user wants to see it. */
function KnownTravelerNumber({ owner, value, onChange }: KnownTravelerNumberProps) {
  const [isRevealed, setRevealed] = useState(false);
  function reveal() {
    setRevealed(true);
    void logTravelProfileView(owner);
  }
  return (
    <Section title="Known traveler number (KTN)">
      <FormField
        hidesLabel
        label="Known traveler number (KTN)"
        placeholder="e.g. 123456789"
        helperText="Used for Secure Flight / TSA PreCheck. Only you and the flight coordinator can see it."
        keyboardType="number-pad"
        autoCorrect={false}
        value={isRevealed ? value : maskKtn(value)}
        onFocus={reveal}
        onChangeText={(text) => {
          setRevealed(true);
          onChange(text);
        }}
      />
      {value !== '' && !isRevealed && (
        <TextButton label="Reveal" onPress={reveal} style={{ alignSelf: 'flex-start' }} />
      )}
    </Section>
  );
}

const SHOWN_DIGITS = 3;

/** Hides at least all but the last three digits of a number. */
function maskKtn(ktn: string): string {
  if (!ktn) return '';
  const hidden = ktn.length - SHOWN_DIGITS;
  return hidden > 0 ? '•'.repeat(hidden) + ktn.slice(hidden) : '•'.repeat(SHOWN_DIGITS);
}

interface FrequentFlyerProps {
  numbers: TravelerProfile['frequentFlyer'];
  onChange: (numbers: TravelerProfile['frequentFlyer']) => void;
}

function FrequentFlyer({ numbers, onChange }: FrequentFlyerProps) {
  const change = (index: number, changes: Partial<FrequentFlyerNumber>) =>
    onChange(numbers.map((entry, place) => (place === index ? { ...entry, ...changes } : entry)));
  return (
    <Section title="Frequent flyer / sky miles">
      {numbers.map(({ airline, number }, index) => (
        <Row key={index} gap="sm">
          <Row fill wrap gap="sm">
            <TextRoom>
              <FormField
                hidesLabel
                label={`Airline ${index + 1}`}
                placeholder="Airline"
                value={airline}
                onChangeText={(text) => change(index, { airline: text })}
              />
            </TextRoom>
            <TextRoom>
              <FormField
                hidesLabel
                label={`Number ${index + 1}`}
                placeholder="Number"
                autoCorrect={false}
                value={number}
                onChangeText={(text) => change(index, { number: text })}
              />
            </TextRoom>
          </Row>
          <IconButton
            icon="close-circle-outline"
            label={`Remove ${airline || `airline ${index + 1}`}`}
            onPress={() => onChange(numbers.filter((_, place) => place !== index))}
          />
        </Row>
      ))}
      <Button
        kind="secondary"
        icon="add"
        label="Add airline"
        onPress={() => onChange([...numbers, { airline: '', number: '' }])}
      />
    </Section>
  );
}
