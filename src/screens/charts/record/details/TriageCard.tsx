import { useNavigation } from '@react-navigation/native';
import { useWindowDimensions } from 'react-native';

import type { NativeChart } from '@/api/charts/chart';
import { TRIAGE_COLORS, TRIAGE_LABELS, TRIAGE_LEVELS, type TriageLevel } from '@/api/charts/rules/triage';
import { Row } from '@/components/basics/Box';
import { Text } from '@/components/basics/Text';
import { TouchableChoice } from '@/components/basics/TouchableChoice';
import { useStatusInk } from '@/components/basics/useColor';
import { askFirst } from '@/services/ask';
import { tint } from '@/theme/tint';
import { radii } from '@/theme/tokens';
import { inkOnTriage } from '@/components/charts/triageInk';

import { useChartColumn } from './useChartColumn';
import { useIsLocked } from './useIsLocked';
import { RecordCard } from './RecordCard';

/** Levels for patients whose care follows a protocol of its own. */
const PROTOCOLS = {
  blue: { name: 'Code Freeze', route: 'CodeFreezeWizard' },
  purple: { name: 'Code Purple', route: 'CodePurpleWizard' },
} as const;

export function TriageCard({ chart }: { chart: NativeChart }) {
  const { navigate } = useNavigation();
  const isLocked = useIsLocked();
  const [current, setLevel] = useChartColumn(
    'triage_level',
    chart.triageLevel,
    'Could not change the triage level',
  );

  function choose(level: TriageLevel) {
    if (level !== 'blue' && level !== 'purple') return setLevel(level);
    const { name, route } = PROTOCOLS[level];
    askFirst(`Open ${name}?`, `Setting triage to ${TRIAGE_LABELS[level]} will open the ${name} protocol.`, {
      yes: 'Continue',
      then() {
        setLevel(level);
        navigate(route, { chartId: chart.id });
      },
    });
  }

  return (
    <RecordCard title="Triage Level">
      <Row wrap role="radiogroup" aria-label="Triage Level" gap={6}>
        {TRIAGE_LEVELS.map((level) => (
          <LevelChip
            key={level}
            level={level}
            isChosen={level === current}
            disabled={isLocked}
            onPress={() => choose(level)}
          />
        ))}
      </Row>
    </RecordCard>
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
        // All five fit side by side, unless the text is large.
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
