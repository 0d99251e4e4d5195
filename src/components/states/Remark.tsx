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

/** Something to know at this place, on a ground of its colour. What went wrong stands in an ErrorBanner. */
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
