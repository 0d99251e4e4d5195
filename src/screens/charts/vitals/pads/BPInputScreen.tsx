import { useState } from 'react';
import { View } from 'react-native';

import {
  checkDiastolicBP,
  checkSystolicBP,
  getBPDisplay,
  readVital,
  SEVERITY_COLORS,
} from '@/api/charts/rules/vitalSigns';
import { Row } from '@/components/basics/Box';
import { Text } from '@/components/basics/Text';
import { TouchableChoice } from '@/components/basics/TouchableChoice';
import { useStatusInk } from '@/components/basics/useColor';
import type { ScreenProps } from '@/lib/navigation/routes';

import type { PadRoutes } from '../routes';
import { BigNumber, Unit } from './BigValue';
import { pressuresAfterKey, type Pressures } from './keys';
import { BADGE_HEIGHT } from './NumberPad';
import { NumericKeypad } from './NumericKeypad';
import { Pad } from './Pad';
import { SeverityBadge } from './SeverityBadge';

const ACTIVE = SEVERITY_COLORS.normal;
const SIDES = [
  { name: 'systolic', label: 'Systolic', check: checkSystolicBP },
  { name: 'diastolic', label: 'Diastolic', check: checkDiastolicBP },
] as const;

export function BPInputScreen({ route: { params } }: ScreenProps<PadRoutes, 'BPInput'>) {
  const { systolic = '', diastolic = '', age } = params;
  const [held, setHeld] = useState<Pressures>({ systolic, diastolic, active: 'systolic' });
  const display = getBPDisplay(held.systolic, held.diastolic, age);

  function number({ name, check }: (typeof SIDES)[number]) {
    const value = readVital(held[name]);
    return (
      <BigNumber
        text={held[name]}
        color={value === null ? undefined : SEVERITY_COLORS[check(value, age)]}
        style={{ opacity: held.active === name ? 1 : 0.4 }}
      />
    );
  }
  return (
    <Pad
      title="Blood Pressure"
      tile="bp"
      age={age}
      texts={{ _systolic: held.systolic, _diastolic: held.diastolic }}
      keypad={<NumericKeypad onPress={(key) => setHeld((before) => pressuresAfterKey(before, key))} />}
    >
      <Row gap="sm" justify="center" aria-live="polite">
        {number(SIDES[0])}
        <BigNumber text="/" />
        {number(SIDES[1])}
      </Row>
      <Unit text="mmHg" />
      <View style={{ minHeight: BADGE_HEIGHT }}>{display && <SeverityBadge {...display} />}</View>
      <Row gap="sm" role="radiogroup" aria-label="Value to enter">
        {SIDES.map(({ name, label }) => (
          <SidePill
            key={name}
            label={label}
            isActive={held.active === name}
            onPress={() => setHeld((before) => ({ ...before, active: name }))}
          />
        ))}
      </Row>
    </Pad>
  );
}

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
