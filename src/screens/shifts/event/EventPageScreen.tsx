import { useFocusEffect } from '@react-navigation/native';
import { useCallback } from 'react';

import { useAuth } from '@/contexts/session/AuthProvider';
import type { ScreenProps } from '@/lib/navigation/routes';

import type { ShiftRoutes } from '../routes';
import { EventOnlyPage } from './EventOnlyPage';
import { ShiftPage } from './ShiftPage';

/** One shift with all that belongs to it, or for event staff an event alone. */
export function EventPageScreen({ route: { params } }: ScreenProps<ShiftRoutes, 'EventPage'>) {
  const { refreshProfile } = useAuth();
  // Somebody may have been given other rights since.
  useFocusEffect(useCallback(() => void refreshProfile(), [refreshProfile]));

  const { shiftId, eventBubbleId, eventName } = params;
  if (!shiftId && eventBubbleId) return <EventOnlyPage eventId={eventBubbleId} eventName={eventName} />;
  return <ShiftPage {...params} />;
}
