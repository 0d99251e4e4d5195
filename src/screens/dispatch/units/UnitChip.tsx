import { useWindowDimensions } from 'react-native';

import { Column } from '../../../components/basics/Box';
import { Icon } from '../../../components/basics/Icon';
import { Text } from '../../../components/basics/Text';
import { getUnitTypeIcon } from '../../../components/dispatch/unitTypeIcon';
import { inkOn } from '../../../components/dispatch/useStatusInk';
import { radii } from '../../../theme/tokens';

import { getStatusColor, getStatusTextColor } from './unitStatusColors';

interface UnitChipProps {
  callSign: string;
  unitType: string;
  status: string;
}

export function UnitChip({ callSign, unitType, status }: UnitChipProps) {
  const color = getStatusColor(status);
  const ink = inkOn(color, getStatusTextColor(status));
  const growth = Math.min(useWindowDimensions().fontScale, 1.5);
  return (
    <Column
      center
      gap={2}
      background={color as `#${string}`}
      style={{
        width: 76 * growth,
        minHeight: 48,
        padding: 4,
        borderRadius: radii.sm,
        opacity: status === 'OOS - Logged Off' ? 0.6 : 1,
      }}
    >
      <Icon name={getUnitTypeIcon(unitType)} size={14} color={ink} />
      <Text size="note" weight="bold" align="center" color={ink} maxFontSizeMultiplier={1.5}>
        {callSign}
      </Text>
    </Column>
  );
}
