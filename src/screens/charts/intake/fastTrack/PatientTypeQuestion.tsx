import { useWindowDimensions } from 'react-native';

import { Column, Row } from '@/components/basics/Box';
import { Text } from '@/components/basics/Text';
import { TouchableChoice } from '@/components/basics/TouchableChoice';
import { FormField } from '@/components/fields/FormField';
import { Question } from '@/components/steps/StepPanel';
import { colors, spacing } from '@/theme/tokens';

import { PATIENT_CLASSIFICATION_OPTIONS } from '../wizard/options';

import type { FastTrackFields } from './fields';
import { TapChip } from './TapChip';

export function PatientTypeQuestion({ form, onChange }: FastTrackFields) {
  const { classification, staffDepartment, managerNotified } = form;
  return (
    <Question label="Patient Type">
      <Row wrap gap="xs" align="stretch" role="radiogroup" aria-label="Patient Type">
        {PATIENT_CLASSIFICATION_OPTIONS.map(({ key, label }) => (
          <Segment
            key={key}
            label={label}
            isChosen={key === classification}
            onPress={() => onChange({ classification: key })}
          />
        ))}
      </Row>
      {classification === 'staff' && (
        <Column align="start" gap="sm">
          <Column style={{ width: '100%' }}>
            <FormField
              label="Department"
              hidesLabel
              placeholder="Department (e.g. Security, Production)"
              value={staffDepartment}
              onChangeText={(text) => onChange({ staffDepartment: text })}
            />
          </Column>
          <TapChip
            label="Manager notified"
            role="checkbox"
            isChosen={managerNotified}
            onPress={() => onChange({ managerNotified: !managerNotified })}
          />
        </Column>
      )}
    </Question>
  );
}

interface SegmentProps {
  label: string;
  isChosen: boolean;
  onPress: () => void;
}

/** The longest of the four labels fits into this width. */
const LEAST_WIDTH = 68;

function Segment({ label, isChosen, onPress }: SegmentProps) {
  const { fontScale } = useWindowDimensions();
  return (
    <TouchableChoice
      isChosen={isChosen}
      look="filled"
      onPress={onPress}
      style={{
        flexGrow: 1,
        flexBasis: LEAST_WIDTH * fontScale,
        minHeight: 52,
        paddingHorizontal: spacing.xs,
      }}
    >
      <Text weight="semiBold" align="center" color={isChosen ? colors.white : 'textPrimary'}>
        {label}
      </Text>
    </TouchableChoice>
  );
}
