import { Children, type ReactNode } from 'react';
import { View } from 'react-native';

import { colors, radii, spacing } from '@/theme/tokens';

import { Column, Row } from '../basics/Box';
import type { IconName } from '../basics/Icon';
import { IconDisc } from '../basics/IconDisc';
import { Text } from '../basics/Text';
import { Touchable } from '../basics/Touchable';
import { useColor, type ColorValue } from '../basics/useColor';
import { useIsTextLarge } from '../basics/useTextRoom';

const ACCENTS = { primary: 'success', red: colors.hvRed, blue: colors.hvBlue } as const satisfies Record<
  string,
  ColorValue
>;

interface AdminActionTileProps {
  icon: IconName;
  label: string;
  accent?: keyof typeof ACCENTS;
  disabled?: boolean;
  onPress: () => void;
}

/** A button for one of the actions on a shift or an event. It is as wide as its container. */
export function AdminActionTile({
  icon,
  label,
  accent = 'primary',
  disabled = false,
  onPress,
}: AdminActionTileProps) {
  const backgroundColor = useColor('surface');
  const borderColor = useColor('cardBorder');
  return (
    <Touchable
      disabled={disabled}
      disabledOpacity={0.5}
      onPress={onPress}
      style={{
        backgroundColor,
        borderColor,
        borderWidth: 1,
        borderRadius: radii.md,
        paddingVertical: spacing.sm,
      }}
    >
      <Column align="center" gap={6} padX="xs">
        <IconDisc icon={icon} color={ACCENTS[accent]} size={40} />
        <Text size="caption" weight="semiBold" align="center" numberOfLines={1}>
          {label}
        </Text>
      </Column>
    </Touchable>
  );
}

/** At the usual text size, four tiles stand in one line. With a fifth, the longer names need more room. */
export function AdminActionTiles({ children }: { children: ReactNode }) {
  const isTextLarge = useIsTextLarge();
  const tiles = Children.toArray(children);
  const perLine = isTextLarge ? 2 : tiles.length > 4 ? 3 : 4;
  return (
    <Row wrap align="stretch" style={{ margin: -4 }}>
      {tiles.map((tile, index) => (
        <View key={index} style={{ width: `${100 / perLine}%`, padding: 4 }}>
          {tile}
        </View>
      ))}
    </Row>
  );
}
