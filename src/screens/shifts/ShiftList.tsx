/*
 * Shows shifts as cards, in two columns on a tablet and in one elsewhere. Only `emptyTitle` is
 * used here; the state of loading, the refresh and the shifts go on to `LoadedList`, which chooses
 * between cards, placeholder and empty state.
 */
import type { ReactElement } from 'react';

import type { Shift } from '../../api/shifts/shift';
import { LoadedList } from '../../components/lists/LoadedList';
import { ShiftCard } from '../../components/shifts/ShiftCard';
import { ShiftCardSkeleton } from '../../components/shifts/ShiftCardSkeleton';
import { EmptyState } from '../../components/states/EmptyState';
import { useResponsive } from '../../components/screen/useResponsive';

interface ShiftListProps {
  /** Undefined while they are not known. */
  data: Shift[] | undefined;
  failed: boolean;
  isRefreshing: boolean;
  refresh: () => void;
  emptyTitle: string;
  /** Above the shifts. */
  children?: ReactElement;
}

/**
 * `children` travels along in `list`, so what stands above the shifts reaches `LoadedList` without
 * being named here.
 */
export function ShiftList({ emptyTitle, ...list }: ShiftListProps) {
  const { isTablet } = useResponsive();
  return (
    <LoadedList
      {...list}
      columns={isTablet ? 2 : 1}
      maxWidth={1100}
      keyOf={({ shiftId }) => shiftId}
      renderItem={(shift) => <ShiftCard shift={shift} />}
      empty={<EmptyState icon="calendar-outline" title={emptyTitle} />}
      placeholder={
        <>
          <ShiftCardSkeleton />
          <ShiftCardSkeleton />
        </>
      }
    />
  );
}
