import type { AuthUser } from '@/api/session/authUser';
import type { SmsContact } from '@/api/texting/contacts';
import { shiftToConfirm } from '@/api/texting/shiftConfirmation';
import { useLoaded } from '@/contexts/data/useLoaded';

/** What somebody can be asked about by text: the next shift of whoever has this number now. */
export function useShiftToConfirm(contact: SmsContact | null | undefined, phone: string) {
  const provider = contact?.supersededByPhone ? null : contact?.bubbleUserId;
  return useLoaded(provider ? shiftToConfirm(provider, phone) : null).data;
}

/** Who asks. */
export const senderOf = (user: AuthUser | null) => ({
  id: user?.chatUserId ?? '',
  firstName: user?.firstName || 'Halvoric Scheduling',
});
