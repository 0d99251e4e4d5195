import { UnitBadge } from '@/components/dispatch/UnitBadge';

import { getStatusColor, getStatusTextColor } from './unitStatusColors';

interface UnitChipProps {
  callSign: string;
  unitType: string;
  status: string;
}

export function UnitChip({ status, ...unit }: UnitChipProps) {
  return (
    <UnitBadge
      {...unit}
      color={getStatusColor(status)}
      textColor={getStatusTextColor(status)}
      isFaint={status === 'OOS - Logged Off'}
    />
  );
}
