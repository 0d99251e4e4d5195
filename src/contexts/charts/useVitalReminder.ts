import { useState } from 'react';

import type { NativeChart } from '@/api/charts/chart';
import { hasLeft } from '@/api/charts/rules/closeOut';
import type { Vital } from '@/api/charts/vitals';
import { serverTime } from '@/services/serverClock';

import { useServerNow } from '../data/useServerNow';

const MINUTE_MS = 60_000;
const CHECKED_EVERY_MS = 30_000;

interface Snooze {
  until: number;
  /** How many sets of vital signs there were when the user put off the reminder. Another set ends the snooze. */
  vitalCount: number;
}

type Patient = Pick<NativeChart, 'intakeTime' | 'dischargeTime' | 'chartStatus'>;

/** Tells when a patient's vital signs are due: a while after the last, or after the intake when there are none. */
export function useVitalReminder(
  vitals: Pick<Vital, 'recordedAt'>[],
  patient: Patient | null,
  intervalMinutes = 15,
) {
  const now = useServerNow(true, CHECKED_EVERY_MS);
  const [snooze, setSnooze] = useState<Snooze | null>(null);
  // A vital that was added since the last tick is newer than `now`.
  const minutesSince = (time: number) => Math.max(0, Math.floor((now - time) / MINUTE_MS));
  const minutesSinceLastVital =
    vitals.length === 0
      ? null
      : minutesSince(Math.max(...vitals.map(({ recordedAt }) => Date.parse(recordedAt))));
  const minutesWithout =
    minutesSinceLastVital ?? (patient?.intakeTime ? minutesSince(Date.parse(patient.intakeTime)) : 0);

  const isInCare = patient !== null && patient.chartStatus !== 'completed' && !hasLeft(patient, now);
  const isSnoozed = snooze !== null && vitals.length <= snooze.vitalCount && now < snooze.until;
  return {
    minutesSinceLastVital,
    /** The minutes since the last vital signs, or since the intake if there are none yet. */
    minutesWithout,
    shouldRemind: isInCare && minutesWithout >= intervalMinutes && !isSnoozed,
    dismissReminder: () =>
      setSnooze({ until: serverTime() + intervalMinutes * MINUTE_MS, vitalCount: vitals.length }),
  };
}
