import type { AuthUser } from '@/api/session/authUser';
import type { SmsContact } from '@/api/texting/contacts';
import { shiftToConfirm } from '@/api/texting/shiftConfirmation';
import { useLoaded } from '@/contexts/data/useLoaded';

/** The next shift that a provider can be asked to confirm by text. There is none if the provider has a new number. */
export function useShiftToConfirm(contact: SmsContact | null | undefined, phone: string) {
  const provider = contact?.supersededByPhone ? null : contact?.bubbleUserId;
  return useLoaded(provider ? shiftToConfirm(provider, phone) : null).data;
}

/** The user who asks a provider to confirm a shift. */
export const senderOf = (user: AuthUser | null) => ({
  id: user?.chatUserId ?? '',
  firstName: user?.firstName || 'Halvoric Scheduling',
});
