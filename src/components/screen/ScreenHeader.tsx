import type { ReactNode } from 'react';
import { useWindowDimensions, View } from 'react-native';

import { useScreenInsets } from '@/contexts/shell/useScreenInsets';
import { spacing } from '@/theme/tokens';
import { lineHeight, textSizes } from '@/theme/typography';

import { Column, Row } from '../basics/Box';
import { Icon, type IconName } from '../basics/Icon';
import { Spinner } from '../basics/Spinner';
import { Text } from '../basics/Text';
import { MIN_TOUCH_SIZE, Touchable } from '../basics/Touchable';
import { useColor, type ColorValue } from '../basics/useColor';
import { WholeWords } from '../basics/WholeWords';

interface ScreenHeaderProps {
  title?: string;
  titleColor?: ColorValue;
  subtitle?: string;
  /** The header has the page's background, and no line below it. */
  isPlain?: boolean;
  /** Called by the back arrow, which shows only if this is given. */
  onBack?: () => void;
  /** Says beside the back arrow where it leads. */
  backLabel?: string;
  /** Draws a cross in place of the back arrow, for a screen that lies over another. */
  onClose?: () => void;
  rightLabel?: string;
  /** Shown in place of `rightLabel`, which then names the icon to screen readers. */
  rightIcon?: IconName;
  onRightPress?: () => void;
  rightDisabled?: boolean;
  /** While the action at the right is being carried out. */
  rightBusy?: boolean;
  /** Shown in place of the one action at the right, such as several IconButtons. */
  actions?: ReactNode;
}

const MAX_GROWTH = 1.5;
/** The height of a title in one line with a subtitle below it. */
const TEXTS_HEIGHT = lineHeight(textSizes.title) + 2 + lineHeight(textSizes.note);

/** The bar at the top of a screen or a sheet. */
export function ScreenHeader({
  title,
  titleColor,
  subtitle,
  isPlain = false,
  onBack,
  backLabel,
  onClose,
  actions,
  ...right
}: ScreenHeaderProps) {
  const growth = Math.min(useWindowDimensions().fontScale, MAX_GROWTH);
  const insets = useScreenInsets();
  const ground = isPlain ? 'background' : 'surface';
  const borderBottomColor = useColor(isPlain ? ground : 'divider');
  return (
    <Row
      gap="sm"
      background={ground}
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
        <LeaveButton icon="chevron-back" label="Back" text={backLabel} onPress={onBack} />
      ) : onClose ? (
        <LeaveButton icon="close" label="Close" onPress={onClose} />
      ) : (
        <EmptySlot />
      )}
      {/* The header is just as high without a subtitle, which may come later. */}
      <Column gap={2} fill justify="center" style={{ minHeight: TEXTS_HEIGHT * growth }}>
        <WholeWords
          size="title"
          least="label"
          weight="semiBold"
          color={titleColor}
          align="center"
          numberOfLines={2}
          maxFontSizeMultiplier={MAX_GROWTH}
          heading={title ? 1 : undefined}
        >
          {title ?? ''}
        </WholeWords>
        {subtitle ? (
          <Text
            size="note"
            color="textMuted"
            align="center"
            numberOfLines={1}
            maxFontSizeMultiplier={MAX_GROWTH}
          >
            {subtitle}
          </Text>
        ) : null}
      </Column>
      {actions ?? <RightAction {...right} />}
    </Row>
  );
}

interface LeaveButtonProps {
  icon: IconName;
  label: string;
  text?: string;
  onPress: () => void;
}

function LeaveButton({ icon, label, text, onPress }: LeaveButtonProps) {
  return (
    <Touchable
      accessibilityLabel={text ? `${label} to ${text}` : label}
      hitSlop={10}
      onPress={onPress}
      style={{ alignItems: 'center' }}
    >
      <Row>
        <Icon name={icon} size={28} color="textPrimary" />
        {text && <Text maxFontSizeMultiplier={MAX_GROWTH}>{text}</Text>}
      </Row>
    </Touchable>
  );
}

function RightAction({
  rightLabel,
  rightIcon,
  onRightPress,
  rightDisabled = false,
  rightBusy = false,
}: Pick<ScreenHeaderProps, 'rightLabel' | 'rightIcon' | 'onRightPress' | 'rightDisabled' | 'rightBusy'>) {
  if (rightBusy) return <Spinner label="Saving" color="primary" style={{ width: MIN_TOUCH_SIZE }} />;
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

/** Takes the place of a missing button, so that the title stands in the middle. */
function EmptySlot() {
  return <View style={{ width: MIN_TOUCH_SIZE, height: MIN_TOUCH_SIZE }} />;
}
