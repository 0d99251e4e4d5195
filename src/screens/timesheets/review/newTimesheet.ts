/*
 * Keeps what a reviewer types about somebody else's hours as a draft and turns it into the input
 * for a new timesheet. Each choice of a provider, event or shift yields only the fields that it
 * changes, to be laid over the draft. findMissing has to answer null before toNewTimesheet runs,
 * because the latter takes provider and start for granted.
 */
import { ADMIN_CATEGORIES } from '@/api/timesheets/adminCategories';
import type { LinkableShift } from '@/api/timesheets/queries';
import type { NewTimesheet } from '@/api/timesheets/review';
import type { SearchPickerItem } from '@/components/editors/searchResult';

export type LinkMode = 'none' | 'shift' | 'event';

export interface Link {
  shiftId: string | null;
  eventId: string | null;
  eventName: string | null;
  /** If this is null, the event's time zone is looked up. */
  timeZone: string | null;
}

/** What the reviewer has entered about somebody else's hours. */
export interface Draft {
  provider: { usersId: string; name: string } | null;
  type: 'admin' | 'shift';
  category: string;
  linkMode: LinkMode;
  link: Link | null;
  start: string | null;
  end: string | null;
  isRunning: boolean;
  notes: string;
}

export const EMPTY_DRAFT: Draft = {
  provider: null,
  type: 'admin',
  category: ADMIN_CATEGORIES[0].label,
  linkMode: 'none',
  link: null,
  start: null,
  end: null,
  isRunning: false,
  notes: '',
};

/** Changes the provider and clears the times and the link, which belong to the old provider. */
export function withProvider({ userId, name }: SearchPickerItem): Partial<Draft> {
  // An item without a user changes nothing, so the earlier provider, times and link stay.
  if (!userId) return {};
  const { linkMode, link, start, end, isRunning } = EMPTY_DRAFT;
  return { provider: { usersId: userId, name }, linkMode, link, start, end, isRunning };
}

export function withEvent({ id, name }: SearchPickerItem): Partial<Draft> {
  return { linkMode: 'event', link: { shiftId: null, eventId: id, eventName: name, timeZone: null } };
}

/**
 * Times are copied only where the shift has them, so a shift without an end leaves the draft's end
 * and isRunning alone. One with an end also sets isRunning to false.
 */
export function withShift(shift: LinkableShift): Partial<Draft> {
  const { shiftId, eventBubbleId: eventId, eventName, eventTz: timeZone, start, end } = shift;
  return {
    type: 'shift',
    linkMode: 'shift',
    link: { shiftId, eventId, eventName, timeZone },
    ...(start && { start }),
    ...(end && { end, isRunning: false }),
  };
}

interface Missing {
  title: string;
  message: string;
}

export function findMissing({ provider, start, end, isRunning }: Draft): Missing | null {
  if (!provider) return { title: 'Missing provider', message: 'Pick a provider first.' };
  if (!start) return { title: 'Missing start time', message: 'Set a start time.' };
  // Either an end or the running mark is enough; only the first gap is reported, in the order
  // provider, start, end.
  if (end || isRunning) return null;
  return { title: 'Missing end time', message: 'Set an end time or mark as In Progress.' };
}

/**
 * An end outweighs isRunning: with both set, timeEnd is sent and setInProgress is false. Notes of
 * nothing but spaces become null, and a category is sent for admin hours only.
 */
export function toNewTimesheet(draft: Draft): NewTimesheet {
  const { provider, type, category, link, start, end, isRunning, notes } = draft;
  const isAdmin = type === 'admin';
  return {
    contractorUserId: provider!.usersId,
    type,
    task: isAdmin ? category : 'Shift',
    category: isAdmin ? category : null,
    timeStart: start!,
    timeEnd: end,
    notes: notes.trim() || null,
    linkedEvent: link?.eventId ?? null,
    sourceShift: link?.shiftId ?? null,
    setInProgress: !end && isRunning,
  };
}
