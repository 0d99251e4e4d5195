/*
 * Turns the facts of a response into a short story and tells how long ago something happened.
 * `storyOf` lists the answer, a later change if there was one, and the outcome, which `outcomeOf`
 * picks from the scheduler's decision and the shift's status. `pauseOf` is kept apart because the
 * detail sheet needs the same reason to choose its closing text.
 */
import type { ShiftResponse } from '@/api/marketplace/responses';
import type { IconName } from '@/components/basics/Icon';
import { formatShortAge } from '@/lib/time/relativeTime';

import { STATES } from './looks';

export interface StoryEntry {
  icon: IconName;
  text: string;
  /** When it happened, if that is known. */
  at: string | null;
}

/** What has happened with an answer, the oldest first. */
export function storyOf(response: ShiftResponse): StoryEntry[] {
  const { state, createdAt, updatedAt } = response;
  const answered: StoryEntry = {
    icon: STATES[state].icon,
    text: `You responded ${STATES[state].label}`,
    at: createdAt,
  };
  const changed: StoryEntry = { icon: 'create-outline', text: 'You updated your response', at: updatedAt };
  // Equal times mean that the answer was never changed, so the entry about an update is left out.
  const wasChanged = updatedAt && updatedAt !== createdAt;
  return [answered, ...(wasChanged ? [changed] : []), outcomeOf(response)];
}

const SELECTED = { icon: 'checkmark-circle', text: 'You were selected for this shift' } as const;
const NOT_SELECTED = { icon: 'remove-circle', text: "You weren't selected for this one" } as const;

/**
 * The first match wins, from the most certain to the least: the scheduler's recorded outcome, then
 * whether the user has the shift, then the shift's status.
 */
function outcomeOf(response: ShiftResponse): StoryEntry {
  const { adminOutcome, adminOutcomeAt: at, filledByCurrentUser, shiftStatus } = response;
  if (adminOutcome === 'approved') return { ...SELECTED, at };
  if (adminOutcome === 'declined_by_scheduler') return { ...NOT_SELECTED, at };
  // Every recorded outcome other than the two above is told as a conflict.
  if (adminOutcome) {
    const text = 'Withdrawn — you were assigned an overlapping shift';
    return { icon: 'remove-circle', text, at };
  }
  // Has to come before the checks of the status. A shift that the user filled can also be `past`,
  // and would otherwise be told as not selected.
  if (filledByCurrentUser) return { ...SELECTED, at: null };
  const pause = pauseOf(response);
  if (pause) return { icon: 'remove-circle', text: pause, at: null };
  if (shiftStatus === 'filled') return { ...NOT_SELECTED, at: null };
  if (shiftStatus === 'canceled') return { icon: 'close-circle', text: 'Shift was cancelled', at: null };
  if (shiftStatus === 'past') {
    return { icon: 'time', text: "Shift date has passed — you weren't selected", at: null };
  }
  return { icon: 'hourglass', text: 'Waiting on scheduling', at: null };
}

/** Why the answer doesn't count at the moment, if it may count again. Null otherwise. */
export function pauseOf({ shiftStatus, reason }: ShiftResponse): string | null {
  // Only `withdrawn` counts as a pause. A canceled, filled or past shift gives null here.
  return shiftStatus === 'withdrawn' ? reason : null;
}

const DAY_MS = 24 * 60 * 60 * 1000;

/** "3d ago", "2w ago" */
export function formatRelative(instant: string, now: number): string {
  // Full days, rounded down. Under 7 the shared short form is used; 13 days give "1w ago", 29 give
  // "4w ago", and 59 give "1mo ago", a month being counted as 30 days.
  const days = Math.floor((now - Date.parse(instant)) / DAY_MS);
  if (days < 7) return formatShortAge(instant, now);
  return days < 30 ? `${Math.floor(days / 7)}w ago` : `${Math.floor(days / 30)}mo ago`;
}
