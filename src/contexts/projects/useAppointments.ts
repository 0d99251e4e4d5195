import { hvivAppointments, isDone, type HvivAppointment } from '@/api/projects/appointments';

import { useLoaded } from '../data/useLoaded';
import { useAuth } from '../session/AuthProvider';

export interface Appointments {
  /** Until they are done. */
  own: HvivAppointment[];
  /** Nobody has accepted these. */
  open: HvivAppointment[];
  failed: boolean;
  oldSince: Date | null;
}

/** IV therapy, for those who may give it. */
export function useAppointments(): Appointments {
  const { user, userProfile } = useAuth();
  const userId = userProfile?.hydration ? user?.userId : undefined;
  const { data = [], failed, oldSince } = useLoaded(userId ? hvivAppointments(userId) : null);
  return {
    own: data.filter((appointment) => appointment.assignedProvider && !isDone(appointment)),
    open: data.filter((appointment) => !appointment.assignedProvider),
    failed,
    oldSince,
  };
}
