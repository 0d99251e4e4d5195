import {
  checkDiastolicBP,
  checkSystolicBP,
  readVital,
  SEVERITY_COLORS,
  type VitalFormParams,
} from '@/api/charts/rules/vitalSigns';
import { Row } from '@/components/basics/Box';
import { Text } from '@/components/basics/Text';
import { TouchableChoice } from '@/components/basics/TouchableChoice';
import { useStatusInk } from '@/components/basics/useColor';

import type { VitalField } from '../vitalTiles';
import { BigNumber } from './BigValue';

const ACTIVE = SEVERITY_COLORS.normal;
const SIDES = [
  { field: '_systolic', label: 'Systolic', check: checkSystolicBP },
  { field: '_diastolic', label: 'Diastolic', check: checkDiastolicBP },
] as const;

interface PressuresProps {
  texts: VitalFormParams;
  /** The value that the keys change. */
  active: VitalField;
  age: number | undefined;
}

/** Both values of a blood pressure, large. */
export function Pressures({ texts, active, age }: PressuresProps) {
  function number({ field, check }: (typeof SIDES)[number]) {
    const value = readVital(texts[field]);
    return (
      <BigNumber
        text={texts[field] ?? ''}
        color={value === null ? undefined : SEVERITY_COLORS[check(value, age)]}
        style={{ opacity: active === field ? 1 : 0.4 }}
      />
    );
  }
  return (
    <Row gap="sm" justify="center" aria-live="polite">
      {number(SIDES[0])}
      <BigNumber text="/" />
      {number(SIDES[1])}
    </Row>
  );
}

interface SidesProps {
  active: VitalField;
  onTurn: (field: VitalField) => void;
}

/** Leads the keys from one value of a blood pressure to the other. */
export const Sides = ({ active, onTurn }: SidesProps) => (
  <Row gap="sm" role="radiogroup" aria-label="Value to enter">
    {SIDES.map(({ field, label }) => (
      <SidePill key={field} label={label} isActive={active === field} onPress={() => onTurn(field)} />
    ))}
  </Row>
);

interface SidePillProps {
  label: string;
  isActive: boolean;
  onPress: () => void;
}

function SidePill({ label, isActive, onPress }: SidePillProps) {
  const ink = useStatusInk(ACTIVE);
  return (
    <TouchableChoice
      isChosen={isActive}
      color={ACTIVE}
      background="#00000000"
      border="inputBorder"
      onPress={onPress}
      style={{ flex: 1, borderRadius: 99 }}
    >
      <Text
        align="center"
        size="action"
        weight="semiBold"
        color={isActive ? ink : 'textSecondary'}
        maxFontSizeMultiplier={1.4}
      >
        {label}
      </Text>
    </TouchableChoice>
  );
}
