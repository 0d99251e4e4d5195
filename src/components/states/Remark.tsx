import { tint } from '@/theme/tint';

import { Row, type BoxProps } from '../basics/Box';
import { Icon, type IconName } from '../basics/Icon';
import { Text } from '../basics/Text';
import { useColor, type ColorValue } from '../basics/useColor';

interface RemarkProps extends Omit<BoxProps, 'children'> {
  icon: IconName;
  color: ColorValue;
  children: string;
  isStrong?: boolean;
}

/** Something to know at this place, on a ground of its colour. What went wrong stands in an ErrorBanner. */
export function Remark({ icon, color, children, isStrong, ...row }: RemarkProps) {
  const shade = useColor(color);
  return (
    <Row gap={12} pad="md" radius="md" background={tint(shade, '1A')} border={tint(shade, '66')} {...row}>
      <Icon name={icon} size={24} color={color} />
      <Text fill weight={isStrong ? 'semiBold' : undefined}>
        {children}
      </Text>
    </Row>
  );
}
