import type { ComponentProps, ReactElement } from 'react';
import { View } from 'react-native';

import type { Shift } from '../../../api/shifts/shift';
import { Text } from '../../../components/basics/Text';
import { Row } from '../../../components/basics/Box';
import { listLines } from '../../../components/lists/listLines';
import { LoadedList } from '../../../components/lists/LoadedList';
import { useColumns } from '../../../components/screen/Columns';
import { FRAME_WIDTHS } from '../../../components/screen/frameWidths';
import { ShiftCardSkeleton } from '../../../components/shifts/ShiftCardSkeleton';
import { EmptyState } from '../../../components/states/EmptyState';
import { dayHeading } from '../../../lib/time/dayHeading';

type ListState = Pick<
  ComponentProps<typeof LoadedList>,
  'failed' | 'isRefreshing' | 'refresh' | 'oldSince' | 'children'
>;

interface DayListProps<Item extends Shift> extends ListState {
  /** In the order of their days. Undefined while they are not known. */
  shifts: Item[] | undefined;
  emptyTitle: string;
  renderShift: (shift: Item) => ReactElement;
}

/** Shifts below the days on which they begin where they are, side by side on a tablet. */
export function DayList<Item extends Shift>({
  shifts,
  emptyTitle,
  renderShift,
  ...list
}: DayListProps<Item>) {
  const columns = useColumns({ most: 2 });
  const headingOf = ({ startDate, timeZone }: Shift) =>
    Number.isNaN(Date.parse(startDate)) ? '' : dayHeading(startDate, timeZone);
  const lines = shifts && listLines(shifts, { keyOf: ({ shiftId }) => shiftId, columns, headingOf });
  return (
    <LoadedList
      {...list}
      data={lines}
      maxWidth={FRAME_WIDTHS.wide}
      keyOf={({ key }) => key}
      renderItem={(line) =>
        'heading' in line ? (
          <Text size="heading" weight="semiBold" heading={2}>
            {line.heading}
          </Text>
        ) : (
          <Row gap="md" align="start">
            {Array.from({ length: columns }, (_, index) => (
              <View key={index} style={{ flex: 1 }}>
                {line.items[index] && renderShift(line.items[index])}
              </View>
            ))}
          </Row>
        )
      }
      empty={<EmptyState icon="calendar-outline" title={emptyTitle} />}
      placeholder={
        <View accessible accessibilityRole="progressbar" accessibilityLabel="Loading shifts...">
          <ShiftCardSkeleton />
          <ShiftCardSkeleton />
        </View>
      }
    />
  );
}
