import { Icon, type IconName } from './Icon';
import { Touchable } from './Touchable';
import { useColor, type ColorValue } from './useColor';

const SIZE = 48;

interface IconButtonProps {
  icon: IconName;
  /** What it does: the picture alone says nothing to a screen reader. */
  label: string;
  onPress: () => void;
  onLongPress?: () => void;
  color?: ColorValue;
  /** Stands on a disc of this color. */
  background?: ColorValue;
  disabled?: boolean;
  /** See `isInLine` of `Touchable`. */
  isInLine?: boolean;
}

export function IconButton({
  icon,
  label,
  onPress,
  onLongPress,
  color = 'iconPrimary',
  background,
  disabled,
  isInLine,
}: IconButtonProps) {
  const backgroundColor = useColor(background);
  return (
    <Touchable
      accessibilityLabel={label}
      disabled={disabled}
      isInLine={isInLine}
      onPress={onPress}
      onLongPress={onLongPress}
      style={[
        { width: SIZE, height: SIZE, borderRadius: SIZE / 2, alignItems: 'center' },
        background && { backgroundColor },
      ]}
    >
      <Icon name={icon} size={24} color={color} />
    </Touchable>
  );
}
