import type { LayoutChangeEvent } from 'react-native';

import { Column, Disc } from '@/components/basics/Box';
import { Text } from '@/components/basics/Text';
import { colors } from '@/theme/tokens';

import { SMALL } from '../sketchParts';

interface PlaceLabelProps {
  name: string;
  color: string;
  onLayout?: (event: LayoutChangeEvent) => void;
}

/** A place's name above its pin. */
export function PlaceLabel({ name, color, onLayout }: PlaceLabelProps) {
  const ground = color as `#${string}`;
  return (
    <Column align="center" gap={2} onLayout={onLayout}>
      <Column background={ground} radius="sm" padX="sm" padY={4} style={{ maxWidth: 220 }}>
        <Text
          size="label"
          weight="semiBold"
          numberOfLines={1}
          color={isLight(color) ? '#1C1C1C' : colors.white}
          {...SMALL}
        >
          {name}
        </Text>
      </Column>
      <Disc size={14} background={ground} style={{ borderWidth: 2, borderColor: colors.white }} />
    </Column>
  );
}

export function isLight(color: string): boolean {
  const [, ...bytes] = /^#(..)(..)(..)/.exec(color) ?? [];
  const [red, green, blue] = bytes.map((byte) => parseInt(byte, 16));
  return 0.299 * red! + 0.587 * green! + 0.114 * blue! > 160;
}
