import { useNavigation } from '@react-navigation/native';

import { Row } from '@/components/basics/Box';
import { Text } from '@/components/basics/Text';
import { TouchableChoice } from '@/components/basics/TouchableChoice';
import { useColor, type ColorValue } from '@/components/basics/useColor';
import { FollowUp, Question, StepPanel } from '@/components/steps/StepPanel';
import { readableInk, TEXT_CONTRAST } from '@/theme/ink';
import { colors } from '@/theme/tokens';
import { usePickerResult } from '@/screens/charts/record/pickers/usePickerResult';

import { pickedComplaint } from '../pickers/pickerResults';

import { ChoiceTiles } from './ChoiceTiles';
import { PATIENT_TYPES } from './options';
import { PickRow } from './PickRow';
import type { StepProps } from './steps';

/** What is wrong, and whether the patient can answer for themselves. */
export function AssessmentStep({ data, onUpdate }: StepProps) {
  const { patientType, chiefComplaint } = data;
  return (
    <StepPanel>
      <Question label="Patient Type">
        <ChoiceTiles
          label="Patient Type"
          options={PATIENT_TYPES}
          value={patientType}
          // Injured and sick patients have different complaints to choose from.
          onChoose={(key) => onUpdate({ patientType: key, chiefComplaint: '' })}
        />
      </Question>
      <YesNoQuestion
        label="Alert & Oriented?"
        value={data.isAlert}
        onAnswer={(isAlert) => onUpdate({ isAlert })}
      />
      <YesNoQuestion
        label="Decisional Capacity?"
        value={data.decisionalCapacity}
        onAnswer={(decisionalCapacity) => onUpdate({ decisionalCapacity })}
      />
      {patientType !== '' && (
        <FollowUp isNext={data.isAlert !== null && data.decisionalCapacity !== null && !chiefComplaint}>
          <ComplaintQuestion {...{ patientType, chiefComplaint, onUpdate }} />
        </FollowUp>
      )}
    </StepPanel>
  );
}

interface ComplaintQuestionProps extends Pick<StepProps, 'onUpdate'> {
  patientType: 'injured' | 'sick';
  chiefComplaint: string;
}

function ComplaintQuestion({ patientType, chiefComplaint, onUpdate }: ComplaintQuestionProps) {
  const { navigate } = useNavigation();
  const expectComplaint = usePickerResult(pickedComplaint, (picked) =>
    onUpdate({ chiefComplaint: picked.complaint, patientType: picked.patientType }),
  );
  return (
    <Question label="Chief Complaint">
      <PickRow
        label="Chief Complaint"
        value={chiefComplaint}
        placeholder="Select or describe complaint..."
        icon="search"
        isRequired
        onPress={() => {
          expectComplaint();
          navigate('ChiefComplaintPicker', { patientType, currentComplaint: chiefComplaint });
        }}
      />
    </Question>
  );
}

interface YesNoQuestionProps {
  label: string;
  value: boolean | null;
  onAnswer: (answer: boolean) => void;
}

function YesNoQuestion({ label, value, onAnswer }: YesNoQuestionProps) {
  return (
    <Question label={label}>
      <Row gap="sm" role="radiogroup" aria-label={label}>
        <Answer label="Yes" isChosen={value === true} onPress={() => onAnswer(true)} />
        <Answer label="No" isBad isChosen={value === false} onPress={() => onAnswer(false)} />
      </Row>
    </Question>
  );
}

interface AnswerProps {
  label: string;
  /** The answer is alarming, and stands out while it is selected. */
  isBad?: boolean;
  isChosen: boolean;
  onPress: () => void;
}

function Answer({ label, isBad, isChosen, onPress }: AnswerProps) {
  const alarm = readableInk(useColor('destructive'), [colors.white], TEXT_CONTRAST) as ColorValue;
  return (
    <TouchableChoice
      isChosen={isChosen}
      look={isBad ? 'filled' : 'tinted'}
      color={isBad ? alarm : 'success'}
      onPress={onPress}
      style={{ flex: 1, minHeight: 56 }}
    >
      <Text
        size="action"
        weight={isChosen ? 'bold' : 'medium'}
        align="center"
        color={!isChosen ? 'textPrimary' : isBad ? colors.white : 'success'}
      >
        {label}
      </Text>
    </TouchableChoice>
  );
}
