import { deriveInitials } from '@/api/dispatch/creation';

import { useAuth } from '../session/AuthProvider';

/** The signed-in dispatcher's name and initials, as an incident's log shows them. */
export function useDispatcher(): { name: string; initials: string } {
  const { user, userProfile } = useAuth();
  const fullName =
    userProfile?.fullName || `${userProfile?.firstName ?? ''} ${userProfile?.lastName ?? ''}`.trim();
  const name = fullName || user?.firstName || user?.email || 'Dispatcher';
  return { name, initials: deriveInitials(name) };
}
