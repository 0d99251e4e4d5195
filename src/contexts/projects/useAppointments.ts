import { hvivAppointments, isDone, type HvivAppointment } from '@/api/projects/appointments';

import { useLoaded, type Loaded } from '../data/useLoaded';
import { useAuth } from '../session/AuthProvider';

export interface Appointments extends Omit<Loaded<unknown>, 'data'> {
  /** Until they are done. */
  own: HvivAppointment[];
  /** Nobody has accepted these. */
  open: HvivAppointment[];
}

/** IV therapy. */
export function useAppointments(): Appointments {
  const { user, userProfile } = useAuth();
  const mayAccept = userProfile?.hydration ?? false;
  const { data = [], ...loaded } = useLoaded(user && userProfile && hvivAppointments(user.userId, mayAccept));
  return {
    ...loaded,
    // Hardly anybody else has one.
    failed: loaded.failed && mayAccept,
    own: data.filter((appointment) => appointment.assignedProvider && !isDone(appointment)),
    open: data.filter((appointment) => !appointment.assignedProvider),
  };
}
