/*
 * Gathers the patient's identity, gender and age into the shared intake data, with each part
 * sending back just the fields it changes. The `noId` flag decides between the name rows and the
 * description of an unidentified patient. Scanning an ID card fills several fields at once and
 * brings the name rows back. Birth date and estimated age exclude each other: entering one empties
 * the other, whether it is picked, typed or scanned.
 */
import { useNavigation } from '@react-navigation/native';
import { useState } from 'react';
import { Keyboard } from 'react-native';

import { formatDobUS, isMinor, typedAge } from '@/api/charts/rules/birthDates';
import type { IdScanResult } from '@/api/charts/rules/idCard';
import { intakeAge } from '@/api/charts/rules/intakeForm';
import { Column, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Text } from '@/components/basics/Text';
import { useColor } from '@/components/basics/useColor';
import { PatientIDScanner } from '@/components/charts/PatientIDScanner';
import { TextEditorRow } from '@/components/editors/TextEditorRow';
import { useEditedField } from '@/components/editors/useEditedField';
import { FramedTextField } from '@/components/fields/TextField';
import { Layer } from '@/components/overlays/Layer';
import { Columns } from '@/components/screen/Columns';
import { Question, StepPanel } from '@/components/steps/StepPanel';
import { tint } from '@/theme/tint';
import { spacing } from '@/theme/tokens';

import { pickedDob } from '../pickers/pickerResults';

import { BigChips } from './BigChips';
import { IdCardGuide } from './IdCardGuide';
import { SEXES } from './options';
import { PickRow } from './PickRow';
import type { StepProps } from './steps';
import { UnidentifiedPatient, UnidentifiedToggle } from './UnidentifiedPatient';

interface DemographicsStepProps extends StepProps {
  onTakePhoto: () => void;
}

/** Who the patient is, or how they look. */
export function DemographicsStep({ data, onUpdate, onTakePhoto }: DemographicsStepProps) {
  return (
    <StepPanel>
      <LicenceScan data={data} onUpdate={onUpdate} />
      {data.noId ? (
        <UnidentifiedPatient {...{ data, onUpdate, onTakePhoto }} />
      ) : (
        <Names data={data} onUpdate={onUpdate} />
      )}
      <Question label="Gender">
        <BigChips
          label="Gender"
          options={SEXES}
          chosen={data.gender}
          onChoose={(gender) => {
            // The age field may have left the keyboard open, where it would cover part of the
            // step.
            Keyboard.dismiss();
            onUpdate({ gender });
          }}
        />
      </Question>
      <BirthDate data={data} onUpdate={onUpdate} />
      <UnidentifiedToggle data={data} onUpdate={onUpdate} />
    </StepPanel>
  );
}

function LicenceScan({ data, onUpdate }: StepProps) {
  const [isScanning, setScanning] = useState(false);
  const close = () => setScanning(false);

  // Closes the scanner with the result, then merges the card into the present answers. Closing it
  // by hand changes no answers.
  function handleScanned(card: IdScanResult) {
    close();
    onUpdate(withCard(data, card));
  }

  return (
    <Column gap="md">
      <Button label="Scan Patient ID" icon="scan" onPress={() => setScanning(true)} />
      <IdCardGuide />
      <Layer visible={isScanning} animationType="slide" onRequestClose={close}>
        <PatientIDScanner onScanned={handleScanned} onClose={close} />
      </Layer>
    </Column>
  );
}

/** What the patient's ID card doesn't say stays as it was entered. */
function withCard(data: StepProps['data'], card: IdScanResult): Partial<StepProps['data']> {
  // A missing date falls back to the entered one, and only if neither exists does the estimated
  // age survive. For example, a card with a first name, an empty last name and no date changes the
  // first name and keeps an entered last name and an estimated age of 40. A card with a date
  // empties that 40. A gender of 'Unknown' counts as not stated.
  const dateOfBirth = card.dateOfBirth ?? data.dateOfBirth;
  return {
    firstName: card.firstName || data.firstName,
    lastName: card.lastName || data.lastName,
    dateOfBirth,
    estimatedAge: dateOfBirth ? '' : data.estimatedAge,
    gender: card.gender === 'Unknown' ? data.gender : card.gender,
    noId: false,
  };
}

/**
 * Autocorrect is off in both rows, since it could turn an uncommon name into a dictionary word.
 */
function Names({ data, onUpdate }: StepProps) {
  return (
    <Columns width="text" most={2} gapY={spacing.sm}>
      <TextEditorRow
        label="First Name"
        fieldKey="firstName"
        value={data.firstName}
        placeholder="Tap to enter"
        icon="person-outline"
        multiline={false}
        autoCorrect={false}
        onEdited={(firstName) => onUpdate({ firstName })}
      />
      <TextEditorRow
        label="Last Name"
        fieldKey="lastName"
        value={data.lastName}
        placeholder="Tap to enter"
        icon="person-outline"
        multiline={false}
        autoCorrect={false}
        onEdited={(lastName) => onUpdate({ lastName })}
      />
    </Columns>
  );
}

function BirthDate({ data, onUpdate }: StepProps) {
  const { dateOfBirth, estimatedAge } = data;
  const { navigate } = useNavigation();
  // Takes the date chosen on the picker screen. A date empties the estimated age, while an empty
  // result clears the date alone.
  useEditedField(
    'dob',
    (dob) => onUpdate(dob ? { dateOfBirth: dob, estimatedAge: '' } : { dateOfBirth: '' }),
    pickedDob,
  );
  // Stays null without a birth date even if an estimated age was entered, which keeps the age
  // field on screen during typing. If the estimate counted here, the first digit of 42 could
  // already replace the field with the age badge.
  const age = dateOfBirth ? intakeAge(data) : null;
  return (
    <Question label="Date of Birth">
      <PickRow
        label="Date of Birth"
        value={formatDobUS(dateOfBirth)}
        placeholder="Select date of birth"
        icon="calendar-outline"
        onPress={() => navigate('DOBPicker', { currentDob: dateOfBirth })}
      />
      {age !== null ? (
        <Age age={age} isMinor={isMinor({ age })} />
      ) : (
        <Row gap="md">
          <Text fill color="textSecondary">
            Estimated Age (if no DOB)
          </Text>
          <FramedTextField
            accessibilityLabel="Estimated age in years"
            inputMode="numeric"
            maxFontSizeMultiplier={1.5}
            maxLength={3}
            placeholder="Age"
            value={estimatedAge}
            onChangeText={(typed) => onUpdate({ estimatedAge: typedAge(typed), dateOfBirth: '' })}
            style={{ width: 112, minHeight: 56, textAlign: 'center', fontSize: 20 }}
          />
        </Row>
      )}
    </Question>
  );
}

/**
 * The prop is renamed because `isMinor` is also an imported function in this module. A minor is
 * marked by the word as well as by the amber color, so the hint doesn't rest on color alone.
 */
function Age({ age, isMinor: isYoung }: { age: number; isMinor: boolean }) {
  const success = useColor('success');
  // The cast only satisfies the type of the hex color; nothing is checked or converted at run
  // time.
  const color = isYoung ? '#f59e0b' : (success as `#${string}`);
  return (
    <Row gap="md" pad="md" radius="md" background={tint(color, '18')} border={color} accessible>
      <Text color="textSecondary">Age</Text>
      <Text fill size="headline" weight="bold">
        {age}
      </Text>
      {isYoung && (
        <Text size="action" weight="bold">
          Minor
        </Text>
      )}
    </Row>
  );
}
