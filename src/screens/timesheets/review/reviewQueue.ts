import type { ReviewGroup } from '@/api/timesheets/reviewGroups';
import type { Refusal } from '@/api/timesheets/review';
import { isPendingStatus } from '@/api/timesheets/status';
import type { Timesheet } from '@/api/timesheets/timesheet';
import { cardPieces } from '@/components/lists/cardPieces';
import { entryDay, entryTimes, entryTitle } from '@/components/timesheets/entryTexts';
import { explainError } from '@/lib/text/errorText';

export function pendingOf(entries: readonly Timesheet[]): Timesheet[] {
  return entries.filter(({ status }) => isPendingStatus(status));
}

/**
 * What people wrote about a shift, or about hours that they forgot or resubmitted, also why they came late or left early:
 * a reviewer reads it before they approve.
 */
export function writtenAbout({ type, flags, notes = '' }: Timesheet): string {
  if (type !== 'shift' && !flags.includes('missed') && !notes.includes('[Resubmitted: ')) return '';
  const written = notes.replace(
    /\s*\[(?:Rejected|Recorded offline|[\w -]+: Checked out via shift reminder)\b[^\]]*\]/g,
    '',
  );
  return written.replace(/[[\]]/g, '').trim();
}

function keyOfGroup({ entries }: ReviewGroup): string {
  return entries[0]?.contractor ?? '';
}

/**
 * Who has the most entries comes first, but only when the week is opened: later on nobody's card moves away from under the
 * reviewer's finger.
 */
export function createPlaces() {
  const places = new Map<string, number>();
  let shownWeek: unknown;
  const placeOf = (group: ReviewGroup) => places.get(keyOfGroup(group))!;
  return (week: unknown, groups: readonly ReviewGroup[]): ReviewGroup[] => {
    if (week !== shownWeek) places.clear();
    shownWeek = week;
    for (const key of groups.map(keyOfGroup)) if (!places.has(key)) places.set(key, places.size);
    return [...groups].sort((a, b) => placeOf(a) - placeOf(b));
  };
}

export function piecesOf(groups: readonly ReviewGroup[], columns: number) {
  const count = columns === 1 ? 2 : 4;
  return cardPieces(groups, { columns, count, keyOf: keyOfGroup, rowsOf: ({ entries }) => entries.length });
}

/** Why the server refused decisions. The timesheets are listed unless all were refused for the same reason. */
export function describeRefusals(refusals: readonly Refusal[], entries: readonly Timesheet[]): string {
  const byReason = new Map<string, string[]>();
  for (const { entryId, message } of refusals) {
    const reason = explainError(new Error(message), 'The server refused it. Please try again.');
    const entry = entries.find(({ id }) => id === entryId);
    byReason.set(reason, [...(byReason.get(reason) ?? []), entry ? nameOf(entry) : entryId]);
  }
  if (byReason.size === 1 && refusals.length === entries.length) return [...byReason.keys()].join();
  return [...byReason].map(([reason, names]) => [reason, ...names].join('\n• ')).join('\n\n');
}

function nameOf(entry: Timesheet): string {
  return [entry.eventName || entryTitle(entry), entryDay(entry), entryTimes(entry)]
    .filter(Boolean)
    .join(' · ');
}
