import { useWindowDimensions } from 'react-native';

import { TRIAGE_COLORS, TRIAGE_LABELS, type TriageLevel } from '@/api/charts/rules/triage';
import { useStatusInk } from '@/components/basics/useColor';
import { tint } from '@/theme/tint';
import { radii } from '@/theme/tokens';

import { Row } from '../basics/Box';
import { Text } from '../basics/Text';
import { TouchableChoice } from '../basics/TouchableChoice';
import { inkOnTriage } from './triageInk';

interface TriageChoiceProps<Level extends TriageLevel> {
  levels: readonly Level[];
  /** Nothing is chosen for a patient without triage. */
  value: string | null;
  disabled?: boolean;
  onChoose: (level: Level) => void;
}

/** How urgent a patient is, each level in its own color. */
export function TriageChoice<Level extends TriageLevel>(props: TriageChoiceProps<Level>) {
  const { levels, value, disabled = false, onChoose } = props;
  return (
    <Row wrap role="radiogroup" aria-label="Triage Level" gap={6}>
      {levels.map((level) => (
        <LevelChip
          key={level}
          level={level}
          isChosen={level === value}
          disabled={disabled}
          onPress={() => onChoose(level)}
        />
      ))}
    </Row>
  );
}

interface LevelChipProps {
  level: TriageLevel;
  isChosen: boolean;
  disabled: boolean;
  onPress: () => void;
}

function LevelChip({ level, isChosen, disabled, onPress }: LevelChipProps) {
  const color = TRIAGE_COLORS[level];
  const ink = useStatusInk(color);
  const { fontScale } = useWindowDimensions();
  return (
    <TouchableChoice
      isChosen={isChosen}
      look="filled"
      color={color}
      background="#00000000"
      border={tint(color, '40')}
      disabled={disabled}
      onPress={onPress}
      style={{
        // All five levels fit side by side, unless the text is large.
        flexGrow: 1,
        flexBasis: 48 * Math.max(1, fontScale),
        minHeight: 56,
        borderWidth: 2,
        borderRadius: radii.sm,
      }}
    >
      <Text
        size="note"
        weight={isChosen ? 'bold' : 'semiBold'}
        align="center"
        color={isChosen ? inkOnTriage(level) : ink}
      >
        {TRIAGE_LABELS[level]}
      </Text>
    </TouchableChoice>
  );
}
