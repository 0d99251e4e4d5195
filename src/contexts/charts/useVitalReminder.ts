import { useState } from 'react';

import type { Vital } from '@/api/charts/vitals';
import { useStore } from '@/lib/state/store';
import { useNow } from '@/lib/time/useNow';
import { phoneClock } from '@/services/serverClock';

const MINUTE_MS = 60_000;
const CHECKED_EVERY_MS = 30_000;

interface Snooze {
  until: number;
  /** Another set of vitals ends it. */
  vitalCount: number;
}

/** Tells when a patient's vital signs are due again. */
export function useVitalReminder(vitals: Pick<Vital, 'recordedAt'>[], intervalMinutes = 15) {
  // A vital that was added since the last tick is newer than `now`.
  const now = useNow(true, CHECKED_EVERY_MS);
  const [snooze, setSnooze] = useState<Snooze | null>(null);
  const { minutesAhead } = useStore(phoneClock);
  const latest = Math.max(...vitals.map(({ recordedAt }) => Date.parse(recordedAt)));
  const minutesSinceLastVital =
    vitals.length === 0 ? null : Math.max(0, Math.floor((now - latest) / MINUTE_MS) - minutesAhead);

  const isSnoozed = snooze !== null && vitals.length <= snooze.vitalCount && now < snooze.until;
  const isDue = minutesSinceLastVital !== null && minutesSinceLastVital >= intervalMinutes;
  return {
    minutesSinceLastVital,
    shouldRemind: isDue && !isSnoozed,
    dismissReminder: () =>
      setSnooze({ until: Date.now() + intervalMinutes * MINUTE_MS, vitalCount: vitals.length }),
  };
}
