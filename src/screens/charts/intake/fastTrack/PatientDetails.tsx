import { useState } from 'react';

import { dobBesideTyped, typedAge } from '@/api/charts/rules/birthDates';
import { withScannedCard } from '@/api/charts/rules/fastTrack';
import { Column, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Text } from '@/components/basics/Text';
import { NameFields } from '@/components/charts/NameFields';
import { PatientIDScanner } from '@/components/charts/PatientIDScanner';
import { FormField } from '@/components/fields/FormField';
import { Layer } from '@/components/overlays/Layer';
import { Question } from '@/components/steps/StepPanel';
import { spacing } from '@/theme/tokens';

import { BigChips } from '../wizard/BigChips';

import type { FastTrackFields } from './fields';

const Line = () => <Column fill background="divider" style={{ height: 1 }} />;

const SEXES = ['Male', 'Female', 'Non-binary', 'Unknown'];

/** The patient's name, age and sex, if they want to give them. */
export function PatientDetails({ form, onChange }: FastTrackFields) {
  return (
    <Question label="Patient Details (optional)">
      <CardScan form={form} onChange={onChange} />
      <Row gap="sm" padY="sm">
        <Line />
        <Text size="label" color="textSecondary">
          or enter manually
        </Text>
        <Line />
      </Row>
      <Column gap="lg" style={{ paddingBottom: spacing.md }}>
        <NameFields
          names={form}
          labels={{ firstName: 'First name', lastName: 'Last name' }}
          onChange={onChange}
        />
        <Column style={{ width: 120 }}>
          <FormField
            label="Age"
            inputMode="numeric"
            maxLength={3}
            value={form.age}
            onChangeText={(typed) => {
              const age = typedAge(typed);
              onChange({ age, dob: dobBesideTyped(form.dob, age) });
            }}
          />
        </Column>
      </Column>
      <BigChips
        label="Sex"
        options={SEXES}
        chosen={form.sex}
        onChoose={(sex) => onChange({ sex: sex === form.sex ? '' : sex })}
      />
    </Question>
  );
}

function CardScan({ form, onChange }: FastTrackFields) {
  const [isScanning, setScanning] = useState(false);
  const close = () => setScanning(false);
  return (
    <Column gap="xs">
      <Button kind="secondary" icon="scan" label="Scan ID" onPress={() => setScanning(true)} />
      <Text size="label" color="textSecondary" align="center">
        {'Autofills name, sex & date of birth'}
      </Text>
      <Layer visible={isScanning} animationType="slide" onRequestClose={close}>
        <PatientIDScanner
          onClose={close}
          onScanned={(card) => {
            close();
            onChange(withScannedCard(form, card));
          }}
        />
      </Layer>
    </Column>
  );
}
