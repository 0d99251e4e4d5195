/*
 * Decides what a user may do with a timesheet, without any state of its own. `viewerOf` settles
 * the role first, and `nextStepOf` and `mayEdit` build on that role.
 */
import type { AuthUser } from '@/api/session/authUser';
import { lacksEnd } from '@/api/timesheets/missingEnd';
import { isOwn } from '@/api/timesheets/reads';
import { isPendingStatus } from '@/api/timesheets/status';
import type { Timesheet } from '@/api/timesheets/timesheet';

/** The user's role towards a timesheet. Nobody reviews their own hours. */
export type Viewer = 'owner' | 'reviewer' | 'reader';

/**
 * Ownership is tested before the right to review, so a reviewer gets "owner" for their own entry
 * and is never offered a decision on it.
 */
export function viewerOf(entry: Timesheet, user: AuthUser, mayReview: boolean): Viewer {
  if (isOwn(entry, user)) return 'owner';
  return mayReview ? 'reviewer' : 'reader';
}

/** What the user can do next about a timesheet. */
export type NextStep = 'decide' | 'withdraw' | 'correct' | 'enterEnd' | 'reinstate';

export function nextStepOf(entry: Timesheet, viewer: Viewer): NextStep | null {
  const { type, status } = entry;
  if (viewer === 'reviewer') {
    if (isPendingStatus(status)) return 'decide';
    return status === 'Rejected' ? 'reinstate' : null;
  }
  if (viewer === 'reader') return null;
  // Comes before the check for a missing end: a rejected entry that also lacks its end gets
  // "correct", whose editor covers both times.
  if (status === 'Rejected') return 'correct';
  if (lacksEnd(entry)) return 'enterEnd';
  return type === 'admin' && status === 'Submitted' ? 'withdraw' : null;
}

export function mayEdit({ status }: Timesheet, viewer: Viewer): boolean {
  return viewer === 'reviewer' && (isPendingStatus(status) || ['In Progress', 'Completed'].includes(status));
}
