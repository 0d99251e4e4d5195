import type { ReactNode } from 'react';

import { colors } from '@/theme/tokens';

import { RowContent, type ListRowProps } from '../lists/ListRow';
import { Touchable } from '../basics/Touchable';

type Looks = Pick<ListRowProps, 'title' | 'subtitle' | 'icon' | 'iconColor' | 'badge' | 'destructive'>;

interface SheetRowProps extends Looks {
  /** What a screen reader says in place of the texts. */
  says?: string;
  right?: ReactNode;
  disabled?: boolean;
  onPress: () => void;
}

/** One choice of a sheet about office work. */
export function SheetRow({ says, disabled, onPress, ...looks }: SheetRowProps) {
  return (
    <Touchable accessibilityLabel={says} disabled={disabled} disabledOpacity={0.6} onPress={onPress}>
      <RowContent iconColor={colors.hvRed} {...looks} />
    </Touchable>
  );
}
