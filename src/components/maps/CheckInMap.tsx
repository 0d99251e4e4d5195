import { useState } from 'react';

import type { Coordinates } from '@/lib/places/coordinates';
import { tint } from '@/theme/tint';
import { colors } from '@/theme/tokens';

import { Column, Disc, Row } from '../basics/Box';
import { Text } from '../basics/Text';
import { Touchable } from '../basics/Touchable';
import { CheckInPins, type Pin } from './CheckInPins';

const HEIGHT = 180;

interface CheckInMapProps {
  checkIn: Coordinates;
  /** Null if no check-out position is on record. */
  checkOut: Coordinates | null;
}

/** A map of where somebody checked in and out. */
export function CheckInMap({ checkIn, checkOut }: CheckInMapProps) {
  const [focused, setFocused] = useState<Pin['id'] | null>(null);
  const pins: Pin[] = [{ id: 'in', title: 'Check-In', color: '#3ECF8E', position: checkIn }];
  if (checkOut) pins.push({ id: 'out', title: 'Check-Out', color: colors.hvRed, position: checkOut });
  return (
    <Column gap="sm">
      <Column radius="md" style={{ height: HEIGHT, overflow: 'hidden' }}>
        <CheckInPins pins={pins} focused={focused} />
      </Column>
      <Row wrap gap="sm">
        {pins.map((pin) => (
          <LegendChip
            key={pin.id}
            pin={pin}
            isSelected={pin.id === focused}
            onPress={() => setFocused(pin.id)}
          />
        ))}
        {!checkOut && (
          <Text size="label" color="textQuiet">
            Check-out not recorded
          </Text>
        )}
      </Row>
    </Column>
  );
}

interface LegendChipProps {
  pin: Pin;
  isSelected: boolean;
  onPress: () => void;
}

function LegendChip({ pin: { title, color }, isSelected, onPress }: LegendChipProps) {
  const label = title.replace('-I', '-i').replace('-O', '-o');
  return (
    <Touchable
      accessibilityLabel={`Focus ${label.toLowerCase()} pin`}
      aria-selected={isSelected}
      onPress={onPress}
    >
      <Row
        gap="sm"
        padX={12}
        background={isSelected ? tint(color, '20') : 'surface'}
        border={isSelected ? color : true}
        style={{ minHeight: 36, borderRadius: 18 }}
      >
        <Disc size={8} background={color} />
        <Text size="label" weight="semiBold" color={isSelected ? color : 'textQuiet'}>
          {label}
        </Text>
      </Row>
    </Touchable>
  );
}
