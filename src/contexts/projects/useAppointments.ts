import { hvivAppointments, isDone, type HvivAppointment } from '@/api/projects/appointments';

import { useLoaded, type Loaded } from '../data/useLoaded';
import { useAuth } from '../session/AuthProvider';

export interface Appointments extends Omit<Loaded<unknown>, 'data'> {
  /** The provider's own appointments that aren't done yet. */
  own: HvivAppointment[];
  /** The appointments that nobody has accepted. */
  open: HvivAppointment[];
}

/** The IV therapy appointments that concern the signed-in provider. */
export function useAppointments(): Appointments {
  const { user, userProfile } = useAuth();
  const mayAccept = userProfile?.hydration ?? false;
  const { data = [], ...loaded } = useLoaded(user && userProfile && hvivAppointments(user.userId, mayAccept));
  return {
    ...loaded,
    // Providers who can't accept appointments hardly ever have one, and needn't hear of a failure.
    failed: loaded.failed && mayAccept,
    own: data.filter((appointment) => appointment.assignedProvider && !isDone(appointment)),
    open: data.filter((appointment) => !appointment.assignedProvider),
  };
}
