import { useState, type ReactNode } from 'react';
import { useWindowDimensions, View } from 'react-native';

import { useScreenInsets } from '../../contexts/shell/useScreenInsets';
import { spacing } from '../../theme/tokens';
import { lineHeight, textSizes } from '../../theme/typography';
import { Column, Row } from '../basics/Box';
import { Icon, type IconName } from '../basics/Icon';
import { Text } from '../basics/Text';
import { MIN_TOUCH_SIZE, Touchable } from '../basics/Touchable';
import { useColor, type ColorValue } from '../basics/useColor';

interface ScreenHeaderProps {
  title?: string;
  titleColor?: ColorValue;
  subtitle?: string;
  /** The texts stand in the middle of the bar, and not beside the arrow. */
  centered?: boolean;
  /** Draws the back arrow. */
  onBack?: () => void;
  /** Draws a cross in its place, for a screen that lies over another. */
  onClose?: () => void;
  rightLabel?: string;
  /** Wins over `rightLabel`, which then names it to screen readers. */
  rightIcon?: IconName;
  onRightPress?: () => void;
  rightDisabled?: boolean;
  /** In place of the one action: several IconButtons. */
  actions?: ReactNode;
}

/** The bar at the top of a screen that has no header of the navigator's. */
export function ScreenHeader({
  title,
  titleColor,
  subtitle,
  centered,
  onBack,
  onClose,
  actions,
  ...right
}: ScreenHeaderProps) {
  const align = centered ? 'center' : 'left';
  const insets = useScreenInsets();
  const borderBottomColor = useColor('divider');
  return (
    <Row
      gap="sm"
      background="surface"
      style={{
        paddingTop: insets.top + spacing.sm,
        paddingBottom: 12,
        paddingLeft: insets.left + spacing.md,
        paddingRight: insets.right + spacing.md,
        borderBottomWidth: 1,
        borderBottomColor,
      }}
    >
      {onBack ? (
        <LeaveButton icon="chevron-back" label="Back" onPress={onBack} />
      ) : onClose ? (
        <LeaveButton icon="close" label="Close" onPress={onClose} />
      ) : (
        <EmptySlot />
      )}
      <Column gap={2} fill>
        <Title text={title ?? ''} color={titleColor} align={align} />
        {subtitle ? (
          <Text size="note" color="textMuted" align={align} numberOfLines={1}>
            {subtitle}
          </Text>
        ) : null}
      </Column>
      {actions ?? <RightAction {...right} />}
    </Row>
  );
}

const MAX_GROWTH = 1.5;
/** Of a letter, in proportion to the text's size: rather too wide than too narrow. */
const LETTER_WIDTH = 0.6;

/** With large text on a narrow phone it is only as large as its longest word can be without a break. */
function Title({ text, color, align }: { text: string; color?: ColorValue; align: 'center' | 'left' }) {
  const [room, setRoom] = useState(Infinity);
  const growth = Math.min(useWindowDimensions().fontScale, MAX_GROWTH);
  const longest = Math.max(...text.split(' ').map(({ length }) => length));
  const fitting = Math.floor(room / (longest * LETTER_WIDTH * growth));
  const fontSize = Math.min(textSizes.title, Math.max(textSizes.label, fitting));
  return (
    <Text
      weight="semiBold"
      color={color}
      align={align}
      numberOfLines={2}
      maxFontSizeMultiplier={MAX_GROWTH}
      heading={1}
      onLayout={({ nativeEvent }) => setRoom(nativeEvent.layout.width)}
      style={{ fontSize, lineHeight: lineHeight(fontSize) }}
    >
      {text}
    </Text>
  );
}

function LeaveButton({ icon, label, onPress }: { icon: IconName; label: string; onPress: () => void }) {
  return (
    <Touchable accessibilityLabel={label} hitSlop={10} onPress={onPress} style={{ alignItems: 'center' }}>
      <Icon name={icon} size={28} color="textPrimary" />
    </Touchable>
  );
}

function RightAction({
  rightLabel,
  rightIcon,
  onRightPress,
  rightDisabled = false,
}: Pick<ScreenHeaderProps, 'rightLabel' | 'rightIcon' | 'onRightPress' | 'rightDisabled'>) {
  if (!onRightPress || !(rightIcon || rightLabel)) return <EmptySlot />;
  return (
    <Touchable
      accessibilityLabel={rightLabel ?? rightIcon}
      disabled={rightDisabled}
      disabledOpacity={1}
      hitSlop={{ top: 8, bottom: 8, left: 12, right: 12 }}
      onPress={onRightPress}
      pressedOpacity={0.6}
      style={{ alignItems: rightIcon ? 'center' : 'flex-end' }}
    >
      {rightIcon ? (
        <Icon name={rightIcon} size={26} color={rightDisabled ? 'textMuted' : 'accent'} />
      ) : (
        <Text size="action" weight="semiBold" color="accent" style={rightDisabled && { opacity: 0.35 }}>
          {rightLabel}
        </Text>
      )}
    </Touchable>
  );
}

/** Keeps the title in the same place on every screen. */
function EmptySlot() {
  return <View style={{ width: MIN_TOUCH_SIZE, height: MIN_TOUCH_SIZE }} />;
}
