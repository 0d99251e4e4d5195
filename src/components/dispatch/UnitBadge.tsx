import { useWindowDimensions } from 'react-native';

import { inkOn } from '@/theme/ink';
import { radii } from '@/theme/tokens';

import { Column } from '../basics/Box';
import { Icon } from '../basics/Icon';
import { Text } from '../basics/Text';

import { getUnitTypeIcon } from './unitTypeIcon';

interface UnitBadgeProps {
  callSign: string | null;
  unitType: string | null;
  /** The color of the unit's status. */
  color: string;
  textColor: string;
  isFaint?: boolean;
}

/** A unit's type above its call sign, in the color of its status. */
export function UnitBadge({ callSign, unitType, color, textColor, isFaint = false }: UnitBadgeProps) {
  const ink = inkOn(color, textColor);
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
        opacity: isFaint ? 0.6 : 1,
      }}
    >
      <Icon name={getUnitTypeIcon(unitType)} size={14} color={ink} />
      <Text size="note" weight="bold" align="center" color={ink} maxFontSizeMultiplier={1.5}>
        {callSign}
      </Text>
    </Column>
  );
}
