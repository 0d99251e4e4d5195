import { Row } from './Box';
import { Icon, type IconName } from './Icon';
import { Text, type TextProps } from './Text';
import type { ColorValue } from './useColor';

const SMALL = new Set<TextProps['size']>(['caption', 'note', 'label']);

interface IconTextProps extends TextProps {
  icon: IconName;
  /** The icon's color, if `color` is for the words alone. */
  iconColor?: ColorValue;
}

/** Words with an icon before them. In a row that wraps, they take no more room than they need. */
export function IconText({ icon, iconColor, ...text }: IconTextProps) {
  const { size, color = 'iconSecondary' } = text;
  const isSmall = SMALL.has(size);
  return (
    <Row gap={isSmall ? 6 : 'sm'} style={{ flexShrink: 1 }}>
      <Icon name={icon} size={isSmall ? 16 : 20} color={iconColor ?? color} />
      <Text shrink {...text} />
    </Row>
  );
}
