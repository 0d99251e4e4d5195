import { View } from 'react-native';

import { useScreenInsets } from '@/contexts/shell/useScreenInsets';
import { colors, spacing } from '@/theme/tokens';

import { Icon } from './Icon';
import { Touchable } from './Touchable';

const SIZE = 64;

/** What a list must leave free below its last row. */
export const ADD_BUTTON_ROOM = SIZE + spacing.lg;

/** Lies over the corner of a list, and adds to it. */
export function FloatingAddButton({ label, onPress }: { label: string; onPress: () => void }) {
  const insets = useScreenInsets();
  return (
    <View
      pointerEvents="box-none"
      style={{ position: 'absolute', right: insets.right + spacing.md, bottom: insets.bottom + spacing.md }}
    >
      <Touchable
        accessibilityLabel={label}
        onPress={onPress}
        style={{
          width: SIZE,
          height: SIZE,
          borderRadius: SIZE / 2,
          alignItems: 'center',
          backgroundColor: colors.hvRed,
          boxShadow: '0 4px 10px rgba(0, 0, 0, 0.35)',
        }}
      >
        <Icon name="add" size={34} color={colors.white} />
      </Touchable>
    </View>
  );
}
