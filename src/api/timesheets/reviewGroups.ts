import { isAuthUuid } from '@/lib/ids';

import { secondsOf } from './duration';
import type { ProviderSummary } from './providers';
import { computeWeekSummary, IN_REVIEW, type WeekSummary } from './status';
import type { Timesheet } from './timesheet';

/** One provider's part of the review queue. */
export interface ReviewGroup {
  provider: ProviderSummary;
  entries: Timesheet[];
  totalSeconds: number;
}

/** What a calendar shows of any hours in the week, also of those that are approved or still run. */
type WeekMark = Pick<
  Timesheet,
  'id' | 'timesheetDate' | 'status' | 'eventTimeZone' | 'sourceShiftId' | 'linkedEventId'
>;

export interface ReviewWeek {
  /** What waits for review and what was rejected. */
  groups: ReviewGroup[];
  /** How far the review is. */
  summary: WeekSummary;
  marks: ReadonlyMap<string, WeekMark>;
  /** The providers by the ids that timesheets have for them. */
  providers: ReadonlyMap<string, ProviderSummary>;
}

/** The provider with the most entries comes first. */
export function groupByProvider(
  entries: readonly Timesheet[],
  providers: ReadonlyMap<string, ProviderSummary>,
): ReviewGroup[] {
  const byProvider = new Map<string, Timesheet[]>();
  for (const entry of entries) {
    const id = entry.contractor || 'unknown';
    byProvider.set(id, [...(byProvider.get(id) ?? []), entry]);
  }
  return [...byProvider]
    .map(([id, ofProvider]) => groupOf(providers.get(id) ?? unknownProvider(id), ofProvider))
    .sort(
      (a, b) =>
        b.entries.length - a.entries.length ||
        b.totalSeconds - a.totalSeconds ||
        a.provider.name.localeCompare(b.provider.name),
    );
}

/** The week with this entry as it is now. */
export function withEntry(week: ReviewWeek, entry: Timesheet): ReviewWeek {
  const { id, timesheetDate, status, eventTimeZone, sourceShiftId, linkedEventId } = entry;
  const mark = { id, timesheetDate, status, eventTimeZone, sourceShiftId, linkedEventId };
  return {
    ...week,
    groups: IN_REVIEW.includes(status) ? putIn(week, entry) : takeOut(week.groups, id),
    summary: counted(counted(week.summary, week.marks.get(id), -1), mark, 1),
    marks: new Map(week.marks).set(id, mark),
  };
}

export function withoutEntry(week: ReviewWeek, id: string): ReviewWeek {
  if (!week.marks.has(id)) return week;
  const marks = new Map(week.marks);
  marks.delete(id);
  const summary = counted(week.summary, week.marks.get(id), -1);
  return { ...week, groups: takeOut(week.groups, id), summary, marks };
}

function putIn({ groups, providers }: ReviewWeek, entry: Timesheet): ReviewGroup[] {
  const isTheirs = ({ entries }: ReviewGroup) => entries[0]!.contractor === entry.contractor;
  if (!groups.some(isTheirs)) return [...groups, ...groupByProvider([entry], providers)];
  return groups.map((group) => {
    if (!isTheirs(group)) return group;
    const others = group.entries.filter(({ id }) => id !== entry.id);
    return groupOf(group.provider, [...others, entry].sort(asRead));
  });
}

/** Providers with nothing left in the queue leave it. All others keep their group as it is, so that it isn't drawn anew. */
function takeOut(groups: readonly ReviewGroup[], id: string): ReviewGroup[] {
  return groups.flatMap((group) => {
    const left = group.entries.filter((entry) => entry.id !== id);
    if (left.length === group.entries.length) return group;
    return left.length > 0 ? groupOf(group.provider, left) : [];
  });
}

function groupOf(provider: ProviderSummary, entries: Timesheet[]): ReviewGroup {
  return { provider, entries, totalSeconds: secondsOf(entries) };
}

const asRead = (a: Timesheet, b: Timesheet) =>
  timeOf(a.timesheetDate) - timeOf(b.timesheetDate) ||
  timeOf(a.timeStart) - timeOf(b.timeStart) ||
  (a.id < b.id ? -1 : 1);

/** Entries without a time come last. */
const timeOf = (moment: string | null) => (moment ? Date.parse(moment) : Number.MAX_VALUE);

function counted(summary: WeekSummary, mark: WeekMark | undefined, by: 1 | -1): WeekSummary {
  const ofMark = computeWeekSummary(mark ? [mark] : []);
  const [day] = ofMark.days;
  if (!day) return summary;
  const before = summary.days.find(({ date }) => date === day.date) ?? { pending: 0, approved: 0 };
  const now = {
    date: day.date,
    pending: before.pending + by * day.pending,
    approved: before.approved + by * day.approved,
  };
  return {
    approvedCount: summary.approvedCount + by * ofMark.approvedCount,
    days: [...summary.days.filter((other) => other !== before), now],
  };
}

function unknownProvider(id: string): ProviderSummary {
  const isHosted = isAuthUuid(id);
  return {
    authUserId: isHosted ? id : null,
    bubbleId: isHosted ? null : id,
    name: 'Unknown provider',
    role: null,
    photoUrl: null,
  };
}
