/*
 * Shows the responses of the signed-in user, or nothing while there is none, and leads from there
 * to the open shifts.
 */
import { useAuth } from '@/contexts/session/AuthProvider';

import type { CategoryProps } from '../categories';
import { MyResponsesScreen } from './MyResponsesScreen';

export function ResponsesCategory({ openCategory }: CategoryProps) {
  const { user } = useAuth();
  return (
    user && (
      <MyResponsesScreen
        bubbleUserId={user.userId}
        onSwitchToOpenShifts={() => openCategory('open_shifts')}
      />
    )
  );
}
