import { tint } from '@/theme/tint';

import { Row } from '../basics/Box';
import { Icon, type IconName } from '../basics/Icon';
import { Text } from '../basics/Text';
import { useColor, type ColorValue } from '../basics/useColor';

interface PillProps {
  label: string;
  icon?: IconName;
  /** Of the words, over a shade of the same. */
  color: ColorValue;
  /** In place of the shade, for what must be seen first. */
  ground?: ColorValue;
}

/** A word or two about a shift. */
export function Pill({ label, icon, color, ground }: PillProps) {
  const shade = tint(useColor(color), '33');
  return (
    <Row
      gap={6}
      padX={10}
      background={ground ?? shade}
      style={{ minHeight: 30, paddingVertical: 4, borderRadius: 15, flexShrink: 1 }}
    >
      {icon && <Icon name={icon} size={16} color={color} />}
      <Text shrink size="label" weight="bold" color={color}>
        {label}
      </Text>
    </Row>
  );
}
