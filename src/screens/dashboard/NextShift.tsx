import { getCurrentShift } from '../../api/shifts/queries';
import type { Shift } from '../../api/shifts/shift';
import { Column } from '../../components/Box';
import { EmptyState } from '../../components/EmptyState';
import { ErrorState } from '../../components/ErrorState';
import { ShiftCard } from '../../components/ShiftCard';
import { ShiftCardSkeleton } from '../../components/ShiftCardSkeleton';
import { useLoaded } from '../../contexts/useLoaded';
import { Section } from './Section';

/** The shift that the provider works, or the one that comes next. */
export function NextShift({ userId }: { userId: string }) {
  const shift = useLoaded(['current-shift', userId], () => getCurrentShift(userId));
  return (
    <Section title={shift.data?.isActive ? 'Current shift' : 'Next shift'}>
      <Content {...shift} />
    </Section>
  );
}

function Content({ data, failed, isRefreshing, refresh }: ReturnType<typeof useLoaded<Shift | null>>) {
  if (data) return <ShiftCard shift={data} />;
  if (data === undefined && !failed) return <ShiftCardSkeleton />;
  return (
    <Column background="surface" border radius="lg">
      {failed ? (
        <ErrorState onRetry={refresh} retrying={isRefreshing} />
      ) : (
        <EmptyState
          icon="calendar-outline"
          title="No shift ahead"
          message="Your next shift shows here as soon as you are scheduled."
        />
      )}
    </Column>
  );
}
