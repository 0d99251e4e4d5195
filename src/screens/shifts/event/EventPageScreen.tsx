import { useFocusEffect } from '@react-navigation/native';
import { useCallback } from 'react';

import { useAuth } from '@/contexts/session/AuthProvider';
import type { ScreenProps } from '@/lib/navigation/routes';

import type { ShiftRoutes } from '../routes';
import { EventOnlyPage } from './EventOnlyPage';
import { ShiftPage } from './ShiftPage';

/** The page of a shift with all that belongs to it. For event staff, it can also show an event without a shift. */
export function EventPageScreen({ route: { params } }: ScreenProps<ShiftRoutes, 'EventPage'>) {
  const { refreshProfile } = useAuth();
  // The user may have been given other rights since the profile was loaded.
  useFocusEffect(useCallback(() => void refreshProfile(), [refreshProfile]));

  const { shiftId, eventBubbleId, eventName } = params;
  if (!shiftId && eventBubbleId) return <EventOnlyPage eventId={eventBubbleId} eventName={eventName} />;
  return <ShiftPage {...params} />;
}
