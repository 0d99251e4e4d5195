import { useStatusInk } from '@/components/basics/useColor';
import { tint } from '@/theme/tint';

import { Row } from '../basics/Box';
import { Icon, type IconName } from '../basics/Icon';
import { Text } from '../basics/Text';

interface StatusStripProps {
  label: string;
  icon: IconName;
  color: string;
}

/** Across the bottom of a patient's card, such as where the care stands. */
export function StatusStrip({ label, icon, color }: StatusStripProps) {
  const ink = useStatusInk(color);
  return (
    <Row gap="sm" padX="md" padY="sm" background={tint(color, '1A')}>
      <Icon name={icon} size={18} color={ink} />
      <Text shrink size="label" weight="semiBold" color={ink}>
        {label}
      </Text>
    </Row>
  );
}
