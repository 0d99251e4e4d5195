/*
 * Lists shifts that colleagues want covered, and lets the provider ask for one or dismiss it.
 * Asking first checks for an overlap with the provider's own shifts, then opens the request screen
 * with the shift's details, so no request is sent from here.
 */
import { useNavigation } from '@react-navigation/native';

import type { TradeBoardShift } from '@/api/marketplace/trades';
import { LoadedList } from '@/components/lists/LoadedList';
import { TradeShiftCard } from '@/components/marketplace/TradeShiftCard';
import { useColumns } from '@/components/screen/Columns';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { EmptyState } from '@/components/states/EmptyState';
import { showAlert } from '@/services/alert';

import type { CategoryProps } from '../categories';

/** Colleagues' shifts that need somebody else. */
export function TradeBoardCategory({ trading }: CategoryProps) {
  const { navigate } = useNavigation();
  // `conflictOf` is used twice: when a card is drawn, to mark it, and again on the tap, to name
  // the clashing shift.
  const { tradeBoard, conflictOf, dismissTrade } = trading;

  function cover(shift: TradeBoardShift) {
    // Checked at the tap as well, so that an overlapping shift doesn't reach the request screen
    // even if its card can still be pressed.
    const conflict = conflictOf(shift);
    if (conflict) {
      showAlert(
        'Schedule Conflict',
        `This shift overlaps with your shift at ${conflict.eventName}. You cannot request overlapping shifts.`,
      );
      return;
    }
    // `requestType` tells the request screen that this is cover for a colleague, and
    // `originalProviderName` says for whom.
    const { shiftId, eventName, facilityName, venueName, startDate, endDate } = shift;
    navigate('RequestShift', {
      shiftId,
      eventName,
      facilityName,
      venueName,
      startDate,
      endDate,
      eventTimeZone: shift.eventTimeZone,
      requestType: 'coverage',
      originalProviderName: shift.originalProviderName,
    });
  }

  // Dismissing acts at once, without a question first. It goes by `shiftId`, which is also the key
  // of the row.
  return (
    <LoadedList
      {...tradeBoard}
      columns={useColumns({ most: 2 })}
      maxWidth={FRAME_WIDTHS.wide}
      keyOf={({ shiftId }) => shiftId}
      renderItem={(shift) => (
        <TradeShiftCard
          shift={shift}
          hasConflict={conflictOf(shift) !== null}
          onCover={() => cover(shift)}
          onDismiss={() => void dismissTrade(shift.shiftId)}
        />
      )}
      empty={<EmptyState icon="people-outline" title="No shifts available for coverage at this time." />}
    />
  );
}
