import { useRef, useState } from 'react';

import { combineDateAndTime } from '@/api/scheduling/events/eventDates';
import { createEvent, type EventCreateInput, type FirstShift } from '@/api/scheduling/events/eventWrites';
import { newLocalId } from '@/api/scheduling/newId';
import { explainError } from '@/lib/text/errorText';
import { zonedWallTimeToUtc, type Zone } from '@/lib/time/zoneTime';
import { showAlert } from '@/services/alert';

import type { EventDates } from './useEventDates';

/** The moments at which the zone's clocks show these. Without a zone the phone's clocks count. */
export function instantsOf({ startDate, startTime, endDate, endTime }: EventDates, zone: Zone) {
  const toInstant = (date: Date, time: Date) =>
    zonedWallTimeToUtc(combineDateAndTime(date, time), zone).toISOString();
  return { startDate: toInstant(startDate, startTime), endDate: toInstant(endDate, endTime) };
}

/** Saves the event of a form: only one, however often it is tried. */
export function useSaveEvent(failure: string) {
  const [isSaving, setSaving] = useState(false);
  const isBusy = useRef(false);
  const [id] = useState(() => newLocalId('event'));

  /** Null when it wasn't saved. Says itself what went wrong. */
  async function save(event: EventCreateInput, shifts?: FirstShift[]) {
    if (isBusy.current) return null;
    isBusy.current = true;
    setSaving(true);
    try {
      return await createEvent(id, event, shifts);
    } catch (error) {
      showAlert('Error', explainError(error, failure));
      return null;
    } finally {
      isBusy.current = false;
      setSaving(false);
    }
  }

  return { isSaving, save };
}
