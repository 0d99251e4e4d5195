/*
 * Shows one upcoming shift and lets the provider post it for trade or take the offer back.
 * Offering only opens another screen with the shift's details. Withdrawing asks first, then
 * changes the shared shift at once, sends the request, and restores the flag if that fails.
 */
import { useNavigation } from '@react-navigation/native';

import { SHIFT_TRADES_ENABLED, withdrawTradeOffer } from '@/api/marketplace/trades';
import type { Shift } from '@/api/shifts/shift';
import { Column } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { CurrentShiftCard } from '@/components/shifts/CurrentShiftCard';
import { useAuth } from '@/contexts/session/AuthProvider';
import { useShift } from '@/contexts/shifts/ShiftProvider';
import { askFirst } from '@/services/ask';
import { attempt } from '@/services/attempt';

/** One of the provider's next shifts. If trades are enabled, it can be offered to colleagues. */
export function OwnShiftCard({ shift, onPress }: { shift: Shift; onPress: () => void }) {
  const { navigate } = useNavigation();
  const { user } = useAuth();
  const { updateShift } = useShift();
  const { shiftId, tradeRequested: isPosted } = shift;

  async function withdraw() {
    // The request needs the user's id, so without a user nothing is changed or sent.
    if (!user) return;
    // Set before the request, so that the card and the button react at once. The old value needn't
    // be kept, because the withdraw button exists only while the flag is true.
    updateShift(shiftId, { tradeRequested: false });
    const isWithdrawn = await attempt(() => withdrawTradeOffer(user.userId, shiftId), {
      failureTitle: 'Error',
      failureMessage: 'Failed to withdraw trade offer. Please try again.',
    });
    // `attempt` has already reported the failure, so all that is left is to put the flag back,
    // which brings the button back too.
    if (!isWithdrawn) updateShift(shiftId, { tradeRequested: true });
  }

  function askToWithdraw() {
    askFirst(
      'Withdraw Trade Offer',
      'Are you sure you want to remove this shift from the trade board? Any pending coverage requests will be cancelled.',
      { yes: 'Withdraw', no: 'Keep Posted', isDestructive: true, then: withdraw },
    );
  }

  function offer() {
    // Passes the fields one by one instead of the whole shift. A `locationHint` of null becomes
    // undefined on the way.
    const { eventName, facilityName, venueName, locationHint, startDate, endDate } = shift;
    navigate('OfferTrade', {
      shiftId,
      eventName,
      facilityName,
      venueName,
      locationHint: locationHint ?? undefined,
      startDate,
      endDate,
    });
  }

  // Offering needs trades to be enabled and the shift not to be posted yet. Withdrawing needs only
  // a posted shift, so an existing offer can be taken back even when trades are turned off.
  return (
    <Column gap="sm">
      <CurrentShiftCard
        shift={shift}
        loading={false}
        onPress={onPress}
        tradePosted={isPosted}
        onOfferTrade={SHIFT_TRADES_ENABLED && !isPosted ? offer : undefined}
      />
      {isPosted && <Button kind="destructive" label="Withdraw from Trade" onPress={askToWithdraw} />}
    </Column>
  );
}
