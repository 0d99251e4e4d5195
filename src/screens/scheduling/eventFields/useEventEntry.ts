import { useState } from 'react';

import { useEventDates, type EventDates } from './useEventDates';

/** What the user enters for a new event. The form can restore it after the app was closed. */
export function useEventEntry<Entered>(empty: Entered, firstDates: () => EventDates) {
  const [entered, setEntered] = useState(empty);
  const { dates, chosen, pick, lay, restore: restoreDates } = useEventDates(firstDates);

  function restore(kept: { entered: Entered; dates?: EventDates }) {
    setEntered(kept.entered);
    restoreDates(kept.dates);
  }

  return {
    entered,
    change: (changes: Partial<Entered>) => setEntered((before) => ({ ...before, ...changes })),
    dates,
    pick,
    lay,
    /** The `entry` for `useSave`. */
    entry: [{ entered, dates: chosen }, restore] as const,
  };
}
