import type { Json } from '@sentrova/api';
import { hashKey } from '@tanstack/react-query';
import { useEffect, useRef, useState } from 'react';

import { findStrandedShifts } from '@/api/events/days';
import { eventSettings, mergeRecipients, type EventSettings, type EventText } from '@/api/events/settings';
import { changeEventSettings } from '@/api/scheduling/events/eventSettings';
import { fetchAdminShifts, type AdminShift } from '@/api/scheduling/shifts/adminShifts';
import { deleteShifts } from '@/api/scheduling/shifts/shiftWrites';
import { useLoaded } from '@/contexts/data/useLoaded';
import { explainError } from '@/lib/text/errorText';
import { isBefore } from '@/lib/time/instants';
import { showAlert } from '@/services/alert';
import { lookBeforeTelling } from '@/services/unsent/lostAnswer';
import { changed, queries } from '@/services/data/reads';
import { saveSharedText, type OwnText } from '@/services/data/sharedText';
import { ChangedMeanwhile } from '@/services/unsent/writeUnlessChanged';

type Patch = Record<string, Json>;
type Shown = Partial<EventSettings>;

/** A change that is on its way to the server, or waits for an earlier one. */
interface Change {
  patch: Patch;
  shows: Shown;
  answers: ((isSaved: boolean) => void)[];
}

/** A new start or end that leaves shifts outside, until somebody has decided about these. */
export interface StrandedPrompt {
  field: 'start_date' | 'end_date';
  value: string;
  shifts: AdminShift[];
}

/** Lists to which several people add, and from which they remove. */
const LISTS = ['progress_report_recipients', 'hourly_count_sms_recipients'] as const;
type List = (typeof LISTS)[number];

export type SaveSettings = (patch: Patch, alsoShows?: Shown) => Promise<boolean>;

/** An event's settings, each saved by itself. A press shows at once, and of several quick ones the last wins. */
export function useEventSettings(eventId: string) {
  const read = eventSettings(eventId);
  const { data: stored, ...loaded } = useLoaded(read);
  const waiting = useRef<Change[]>([]);
  const [changes, setChanges] = useState<readonly Change[]>([]);
  const [isBusy, setBusy] = useState(false);
  const [error, setError] = useState<string | null>(null);
  const [strandedPrompt, setStrandedPrompt] = useState<StrandedPrompt | null>(null);
  const isOpen = useIsOpen();
  /** Each list as the server had it when the user began to change it, until that change has arrived. */
  const begun = useRef<Partial<Record<List, Json>>>({});

  const event =
    stored && changes.reduce<EventSettings>((shown, { shows }) => ({ ...shown, ...shows }), stored);
  const show = (shows: Shown) =>
    queries.setQueryData<EventSettings | null>(read.name, (before) => before && { ...before, ...shows });

  function tell(message: string) {
    if (isOpen.current) setError(message);
    // A user who has left the screen wouldn't see the error there.
    else showAlert('Not saved', message);
  }

  const save: SaveSettings = (patch, alsoShows) =>
    new Promise((answer) => {
      for (const column of LISTS) if (column in patch) begun.current[column] ??= stored?.[column] ?? [];
      const change: Change = { patch, shows: { ...(patch as Shown), ...alsoShows }, answers: [answer] };
      const [running, ...others] = waiting.current;
      // If several changes of the same setting wait, only the last is sent.
      const sameAs = (other: Change) => Object.keys(other.patch).join() === Object.keys(patch).join();
      change.answers.unshift(...others.filter(sameAs).flatMap(({ answers }) => answers));
      waiting.current = [...(running ? [running] : []), ...others.filter((other) => !sameAs(other)), change];
      setChanges(waiting.current);
      if (!running) void sendAll();
    });

  const waits = (column: string) => waiting.current.slice(1).some(({ patch }) => column in patch);

  async function readAgain(): Promise<EventSettings> {
    const current = await read.load();
    if (!current) throw new Error('This event was deleted, or you no longer have access.');
    return current;
  }

  /** Returns false if the user leaves a colleague's text as it is. */
  async function saveText(column: EventText | 'event_name', mine: OwnText): Promise<boolean> {
    let now: string | null = null;
    const text = await saveSharedText(mine, {
      async read() {
        now = (await readAgain())[column];
        return now ?? '';
      },
      write: (merged) => changeEventSettings(eventId, { [column]: merged }, { [column]: now }),
    });
    if (text === false) return false;
    show({ [column]: text });
    setError(null);
    return true;
  }

  /** Keeps what others have added or removed meanwhile, and returns the list as it is now. */
  async function saveList(column: List, patch: Patch): Promise<Shown> {
    const now = (await readAgain())[column];
    const merged = mergeRecipients(begun.current[column] ?? [], patch[column]!, now);
    try {
      await changeEventSettings(eventId, { ...patch, [column]: merged }, { [column]: now });
    } catch (failure) {
      if (failure instanceof ChangedMeanwhile) return saveList(column, patch);
      const isStored = async () => hashKey([(await readAgain())[column]]) === hashKey([merged]);
      if (!(await lookBeforeTelling(failure, isStored))) throw failure;
    }
    begun.current[column] = patch[column];
    return { [column]: merged };
  }

  async function sendAll() {
    while (waiting.current[0]) {
      const { patch, answers } = waiting.current[0];
      let { shows } = waiting.current[0];
      let isSaved = false;
      try {
        const list = LISTS.find((column) => column in patch);
        if (list) shows = { ...shows, ...(await saveList(list, patch)) };
        else await changeEventSettings(eventId, patch);
        isSaved = true;
        show(shows);
        setError(null);
      } catch (failure) {
        // The change may have arrived all the same.
        changed('events', eventId);
        tell(explainError(failure, 'Save failed'));
      }
      for (const column of LISTS) if (!waits(column)) begun.current[column] = undefined;
      waiting.current = waiting.current.slice(1);
      setChanges(waiting.current);
      for (const answer of answers) answer(isSaved);
    }
  }

  /** Saves a new start or end. If shifts would lie outside the event, the user decides about them first. */
  async function saveLimit(field: StrandedPrompt['field'], value: string): Promise<void> {
    if (!event) return;
    const start = field === 'start_date' ? value : event.start_date;
    const end = field === 'end_date' ? value : event.end_date;
    // Nobody should decide about shifts for dates that can't be.
    if (start && end && !isBefore(start, end)) return tell('The event must end after it begins.');
    setBusy(true);
    try {
      const shifts = await fetchAdminShifts({ eventId });
      const worked = shifts.filter(({ status }) => status !== 'Cancelled');
      const stranded = findStrandedShifts(worked, start, end, event.timeZone);
      if (stranded.length > 0) setStrandedPrompt({ field, value, shifts: stranded });
      else void save({ [field]: value });
    } catch (failure) {
      const reason = explainError(failure, 'Please try again.');
      tell(`Not saved: couldn't check for shifts outside the new event times. ${reason}`);
    }
    setBusy(false);
  }

  async function applyStrandedDecision(shiftIds: readonly string[]): Promise<void> {
    if (!strandedPrompt) return;
    const { field, value, shifts } = strandedPrompt;
    setStrandedPrompt(null);
    if (!(await save({ [field]: value }))) return;
    setBusy(true);
    const areAllGone = await deleteShifts(shifts.filter(({ shiftId }) => shiftIds.includes(shiftId)));
    setBusy(false);
    if (!areAllGone) {
      tell(
        'Some shifts could not be deleted. Please remove them manually. Someone may have just changed them.',
      );
    }
  }

  return {
    ...loaded,
    event,
    isSaving: isBusy || changes.length > 0,
    error,
    save,
    saveText,
    saveLimit,
    strandedPrompt,
    applyStrandedDecision,
    cancelStrandedPrompt: () => setStrandedPrompt(null),
  };
}

function useIsOpen() {
  const isOpen = useRef(true);
  useEffect(() => {
    isOpen.current = true;
    return () => void (isOpen.current = false);
  }, []);
  return isOpen;
}
