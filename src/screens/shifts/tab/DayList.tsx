import type { ComponentProps, ReactElement } from 'react';
import { View } from 'react-native';

import type { Shift } from '@/api/shifts/shift';
import { Column } from '@/components/basics/Box';
import { SectionTitle } from '@/components/basics/SectionTitle';
import { LoadedList } from '@/components/lists/LoadedList';
import { useColumns } from '@/components/screen/Columns';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { ShiftCardSkeleton } from '@/components/shifts/ShiftCardSkeleton';
import { EmptyState } from '@/components/states/EmptyState';
import { useServerNow } from '@/contexts/data/useServerNow';
import { dayHeading } from '@/lib/time/dayHeading';

type ListState = Pick<
  ComponentProps<typeof LoadedList>,
  'failed' | 'isRefreshing' | 'refresh' | 'oldSince' | 'children'
>;

/** A shift, or something else that is listed with the shifts, such as an appointment. */
export type OfDay = Pick<Shift, 'shiftId' | 'startDate' | 'timeZone'>;

interface DayListProps<Item extends OfDay> extends ListState {
  /** Sorted by day. Undefined if they aren't loaded. */
  shifts: Item[] | undefined;
  emptyTitle: string;
  renderShift: (shift: Item) => ReactElement;
}

/** Lists shifts under their day, in their own time zone. If they are side by side, each has its own heading. */
export function DayList<Item extends OfDay>({
  shifts,
  emptyTitle,
  renderShift,
  ...list
}: DayListProps<Item>) {
  const columns = useColumns({ most: 2 });
  const isWide = columns > 1;
  const now = useServerNow();
  const dayOf = ({ startDate, timeZone }: OfDay) =>
    Number.isNaN(Date.parse(startDate)) ? '' : dayHeading(startDate, timeZone, now);
  return (
    <LoadedList
      {...list}
      data={shifts}
      columns={columns}
      maxWidth={FRAME_WIDTHS.wide}
      keyOf={({ shiftId }) => shiftId}
      headingOf={isWide ? undefined : dayOf}
      renderItem={(shift) =>
        isWide ? (
          <Column gap="sm">
            <SectionTitle title={dayOf(shift)} />
            {renderShift(shift)}
          </Column>
        ) : (
          renderShift(shift)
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
