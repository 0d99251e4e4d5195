import { useEffect } from 'react';

import type { ScreenProps } from '@/lib/navigation/routes';

import type { ShiftRoutes } from './routes';

/** Keeps the older names of the event page working, for links and notices that were sent with them. */
export function EventPageRedirect({
  route: { params },
  navigation,
}: ScreenProps<ShiftRoutes, 'ShiftDetail' | 'EventDashboard'>) {
  useEffect(() => navigation.replace('EventPage', params), [navigation, params]);
  return null;
}
