import { View } from 'react-native';

import { useScreenInsets } from '@/contexts/shell/useScreenInsets';
import { colors, spacing } from '@/theme/tokens';

import { Row } from './Box';
import { Icon } from './Icon';
import { Text } from './Text';
import { Touchable } from './Touchable';

const SIZE = 64;

/** What a list must leave free below its last row. */
export const ADD_BUTTON_ROOM = SIZE + spacing.lg;

interface FloatingAddButtonProps {
  label: string;
  /** Shows the label beside the plus. Otherwise only screen readers read it. */
  showsLabel?: boolean;
  onPress: () => void;
}

/** Lies over the corner of a list, and adds to it. */
export function FloatingAddButton({ label, showsLabel, onPress }: FloatingAddButtonProps) {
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
          minWidth: SIZE,
          height: SIZE,
          borderRadius: SIZE / 2,
          paddingHorizontal: showsLabel ? spacing.md : 0,
          alignItems: 'center',
          backgroundColor: colors.hvRed,
          boxShadow: '0 4px 10px rgba(0, 0, 0, 0.35)',
        }}
      >
        <Row gap="xs">
          <Icon name="add" size={34} color={colors.white} />
          {showsLabel && (
            <Text size="action" weight="semiBold" color={colors.white}>
              {label}
            </Text>
          )}
        </Row>
      </Touchable>
    </View>
  );
}
