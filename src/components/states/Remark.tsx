import type { BoxProps } from '../basics/Box';
import { Card } from '../basics/Card';
import { Icon, type IconName } from '../basics/Icon';
import { Text } from '../basics/Text';
import type { ColorValue } from '../basics/useColor';

interface RemarkProps extends Omit<BoxProps, 'children'> {
  icon: IconName;
  color: ColorValue;
  children: string;
  isStrong?: boolean;
}

/** Something that the user should know at this place, on a background in its color. For errors there is `ErrorBanner`. */
export function Remark({ icon, color, children, isStrong, ...card }: RemarkProps) {
  return (
    <Card isRow tone={color} gap={12} {...card}>
      <Icon name={icon} size={24} color={color} />
      <Text fill weight={isStrong ? 'semiBold' : undefined}>
        {children}
      </Text>
    </Card>
  );
}
