import type { Shift } from '../../api/shifts/shift';
import { getActionButtonVisibility, getPreConfirmLabel } from '../../api/shifts/timing';
import { Column } from '../../components/basics/Box';
import { Button } from '../../components/basics/Button';
import { ShiftCard } from '../../components/shifts/ShiftCard';
import { ShiftCardSkeleton } from '../../components/shifts/ShiftCardSkeleton';
import { EmptyState } from '../../components/states/EmptyState';
import { ErrorState } from '../../components/states/ErrorState';
import { Text } from '../../components/basics/Text';
import { useShift } from '../../contexts/shifts/ShiftProvider';
import { useRefresh } from '../../contexts/data/useRefresh';
import { showAlert } from '../../services/alert';
import { Section } from './Section';

/** The shift that the provider works, or the one that comes next. */
export function NextShift() {
  const { activeShift, isLoadingShift, couldNotLoadShifts, refreshCurrentShift } = useShift();
  const { isRefreshing, refresh } = useRefresh(refreshCurrentShift);
  return (
    <Section title={activeShift && !activeShift.isUpcoming ? 'Current shift' : 'Next shift'}>
      {activeShift ? (
        <ShiftCard shift={activeShift}>
          <Confirmation shift={activeShift} />
        </ShiftCard>
      ) : isLoadingShift ? (
        <ShiftCardSkeleton />
      ) : (
        <Column background="surface" border radius="lg">
          {couldNotLoadShifts ? (
            <ErrorState onRetry={refresh} retrying={isRefreshing} />
          ) : (
            <EmptyState
              icon="calendar-outline"
              title="No shift ahead"
              message="Your next shift shows here as soon as you are scheduled."
            />
          )}
        </Column>
      )}
    </Section>
  );
}

function Confirmation({ shift }: { shift: Shift }) {
  const { confirmShift } = useShift();

  async function confirm() {
    if (!(await confirmShift(shift.shiftId)))
      showAlert('Not confirmed', 'Check your connection and try again.');
  }

  if (getActionButtonVisibility(shift).showConfirm) {
    return <Button icon="checkmark-circle" label="Confirm" onPress={() => void confirm()} />;
  }
  const opensLater = getPreConfirmLabel(shift);
  return (
    opensLater && (
      <Text size="label" color="textQuiet">
        {opensLater}
      </Text>
    )
  );
}
