import { useState } from 'react';

import { claimHvivAppointment, type HvivAppointment } from '@/api/projects/appointments';
import { askFirst } from '@/services/ask';
import { attempt } from '@/services/attempt';

/** Asks first. `accepting` is the id of the appointment that is on its way. */
export function useAcceptAppointment() {
  const [accepting, setAccepting] = useState<string | null>(null);

  async function claim(appointmentId: string) {
    setAccepting(appointmentId);
    await attempt(() => claimHvivAppointment(appointmentId), {
      failureTitle: 'Error',
      failureMessage: 'Failed to accept appointment. Please try again.',
    });
    setAccepting(null);
  }

  const accept = ({ appointmentId, customerName }: HvivAppointment) =>
    askFirst('Accept Appointment', `Accept IV appointment for ${customerName}?`, {
      yes: 'Accept',
      then: () => claim(appointmentId),
    });
  return { accept, accepting };
}
