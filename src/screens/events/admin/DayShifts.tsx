import { memo, useDeferredValue } from 'react';
import { View } from 'react-native';

import type { AdminShift } from '@/api/scheduling/shifts/adminShifts';
import { Row } from '@/components/basics/Box';
import { SectionTitle } from '@/components/basics/SectionTitle';
import { Text } from '@/components/basics/Text';
import { CardLine } from '@/components/lists/CardLine';
import { ShiftCard } from '@/components/shifts/cards/ShiftCard';
import { EmptyState } from '@/components/states/EmptyState';
import type { Zone } from '@/lib/time/zoneTime';
import { spacing } from '@/theme/tokens';

import type { ShiftsOfLine } from './dayLines';

export function GroupHeading({ label, count }: { label: string; count: number }) {
  return (
    <View style={{ paddingTop: spacing.md, paddingBottom: spacing.sm }}>
      <SectionTitle
        title={label}
        action={
          <Text size="note" color="textQuiet">
            {count}
          </Text>
        }
      />
    </View>
  );
}

interface ShiftsLineProps {
  line: ShiftsOfLine;
  /** Lines in sight show another day at once, all others a little later. */
  isInSight: boolean;
  /** How many shifts stand side by side. The last line may have fewer. */
  columns: number;
  timeZone: Zone;
  isSelecting: boolean;
  isSelected: (shiftId: string) => boolean;
  onPress: (shift: AdminShift) => void;
}

export function ShiftsLine({ line, isInSight, ...props }: ShiftsLineProps) {
  const later = useDeferredValue(line);
  return <DrawnLine line={isInSight ? line : later} {...props} />;
}

const DrawnLine = memo(function DrawnLine({
  line: { shifts, isFirst, isLast },
  columns,
  isSelected,
  ...row
}: Omit<ShiftsLineProps, 'isInSight'>) {
  return (
    <CardLine isFirst={isFirst} isLast={isLast}>
      <Row align="stretch">
        {/* The shifts of a card's first line always fill its width. */}
        {shifts.map((shift, index) => (
          <View key={index} style={{ width: `${100 / (isFirst ? shifts.length : columns)}%` }}>
            <ShiftRow shift={shift} selected={isSelected(shift.shiftId)} {...row} />
          </View>
        ))}
      </Row>
    </CardLine>
  );
});

interface ShiftRowProps extends Pick<ShiftsLineProps, 'timeZone' | 'isSelecting' | 'onPress'> {
  shift: AdminShift;
  selected: boolean;
}

const ShiftRow = memo(function ShiftRow({ shift, timeZone, isSelecting, selected, onPress }: ShiftRowProps) {
  return (
    <ShiftCard
      variant="admin"
      hideBorder
      {...shift}
      timeZone={timeZone}
      selectable={isSelecting}
      selected={selected}
      onPress={() => onPress(shift)}
    />
  );
});

export const NoShifts = () => <EmptyState icon="calendar-outline" title="No shifts scheduled" />;
