import { tint } from '../theme/tint';
import { Column } from './Box';
import { Icon, type IconName } from './Icon';
import { useColor, type ColorValue } from './useColor';

interface IconDiscProps {
  icon: IconName;
  color: ColorValue;
  /** Of the disc. */
  size?: number;
}

/** A large icon on a see-through disc of its own colour: says what a screen is about. */
export function IconDisc({ icon, color, size = 88 }: IconDiscProps) {
  return (
    <Column
      align="center"
      justify="center"
      background={tint(useColor(color), '26')}
      style={{ width: size, height: size, borderRadius: size / 2 }}
    >
      <Icon name={icon} size={size / 2} color={color} />
    </Column>
  );
}
