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

/** IV therapy. Who may begin none any more still brings what runs to its end; no change by others concerns them. */
export function useAppointments(): Appointments {
  const { user, userProfile } = useAuth();
  const read = user && userProfile ? hvivAppointments(user.userId) : null;
  const {
    data = [],
    failed,
    oldSince,
  } = useLoaded(read && !userProfile?.hydration ? { ...read, follows: undefined } : read);
  return {
    own: data.filter((appointment) => appointment.assignedProvider && !isDone(appointment)),
    open: data.filter((appointment) => !appointment.assignedProvider),
    failed,
    oldSince,
  };
}
