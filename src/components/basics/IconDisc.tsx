import { tint } from '@/theme/tint';

import { Disc } from './Box';
import { Icon, type IconName } from './Icon';
import { useColor, type ColorValue } from './useColor';

interface IconDiscProps {
  icon: IconName;
  color: ColorValue;
  /** The diameter of the disc. */
  size?: number;
}

/** From here on the disc is a picture, and no longer a mark beside a text. */
const LARGE = 60;

/** An icon on a see-through disc of its own color: says what a row or a screen is about. */
export function IconDisc({ icon, color, size = 88 }: IconDiscProps) {
  const isLarge = size >= LARGE;
  return (
    <Disc size={size} background={tint(useColor(color), isLarge ? '22' : '18')}>
      <Icon name={icon} size={isLarge ? size / 2 : 20} color={color} />
    </Disc>
  );
}
