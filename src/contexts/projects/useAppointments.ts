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

/** IV therapy. */
export function useAppointments(): Appointments {
  const { user, userProfile } = useAuth();
  const {
    data = [],
    failed,
    oldSince,
  } = useLoaded(user && userProfile && hvivAppointments(user.userId, userProfile.hydration));
  return {
    own: data.filter((appointment) => appointment.assignedProvider && !isDone(appointment)),
    open: data.filter((appointment) => !appointment.assignedProvider),
    failed,
    oldSince,
  };
}
