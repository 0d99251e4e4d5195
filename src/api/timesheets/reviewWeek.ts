import { mergeCalls } from '@/lib/state/mergeCalls';
import { allRows } from '@/services/data/allRows';
import { inBatches } from '@/services/data/inBatches';
import type { LiveChange } from '@/services/data/live';
import { liveStore, type LiveStore } from '@/services/data/liveStore';
import { changed, CROWD_PAUSE_MS, type Read } from '@/services/data/reads';
import { getDataClient } from '@/services/supabaseData';

import { addQuestions, enrichTimesheets } from './enrich';
import { enrichContractorDivisions, resolveContractors } from './providers';
import { idsOf, type Person } from './reads';
import { groupByProvider, withEntry, withoutEntry, type ReviewWeek } from './reviewGroups';
import { computeWeekSummary, IN_REVIEW, isPendingStatus } from './status';
import { getWeekEnd, mapRow, selectTimesheets, type Timesheet, type TimesheetRow } from './timesheet';

/** Many people check out at the same time, so entries that change within this time are read together. */
const READ_TOGETHER_MS = 1_000;
const OFF_THE_DESK = ['Discarded', 'Exported for Payout'];

export interface ReviewStore extends LiveStore<ReviewWeek> {
  /** Loads only these entries again, which somebody else may have changed. */
  readAgain(entryIds: readonly string[]): void;
}

/**
 * What the reviewer has to decide on in the week that begins on this Monday, without their own hours under any of their ids:
 * nobody reviews their own hours. That can be a thousand entries, so a change reads at most the entry that it is about.
 */
export function reviewWeek(reviewer: Person, weekStart: Date): ReviewStore {
  const week: Week = { start: weekStart, end: getWeekEnd(weekStart), withoutIds: idsOf(reviewer) };
  const store = liveStore<ReviewWeek>({
    name: ['reviewed hours', reviewer.userId, weekStart.toISOString()],
    load: () => loadWeek(week),
    feeds: [{ table: 'timesheets' }],
    merge: (held, change) =>
      isOf(week, change.row) ? withRow(held, change.row) : withoutEntry(held, idOf(change)),
  });

  const unread = new Set<string>();
  let beingRead: string[] = [];
  const reading = mergeCalls(async () => {
    const ids = (beingRead = [...unread]);
    unread.clear();
    try {
      const rows = await inBatches(ids, (some) => selectTimesheets().in('id', some).throwOnError());
      const entries = rows.filter((row) => isOf(week, row)).map(mapRow);
      const providers = await complete(entries);
      store.change((held) => {
        const others = ids.reduce(withoutEntry, held);
        return entries.reduce(withEntry, {
          ...others,
          providers: new Map([...held.providers, ...providers]),
        });
      });
    } catch {
      changed(...store.name);
    }
    beingRead = [];
  }, READ_TOGETHER_MS);

  function readAgain(entryIds: readonly string[]): void {
    for (const id of entryIds) unread.add(id);
    reading.ask();
  }

  return {
    ...store,
    isToldWhole: true,
    readAgain,
    take(change) {
      const id = idOf(change);
      // If the entry is being read right now, the answer may not know of this change yet.
      if (!store.take!(change) || beingRead.includes(id)) readAgain([id]);
      return true;
    },
  };
}

export interface Waiting {
  count: number;
  /** When the oldest of the waiting hours were worked. */
  since: string | null;
}

/** What this reviewer has yet to decide on in all the weeks before this one. */
export const waitingBefore = (reviewer: Person, weekStart: Date): Read<Waiting> => ({
  name: ['reviewed hours', reviewer.userId, 'before', weekStart.toISOString()],
  async load() {
    const { data, count } = await notOf(
      idsOf(reviewer),
      getDataClient().from('timesheets').select('timesheet_date', { count: 'exact' }),
    )
      .in('status', IN_REVIEW.filter(isPendingStatus))
      .lt('timesheet_date', weekStart.toISOString())
      .order('timesheet_date')
      .limit(1)
      .throwOnError();
    return { count: count ?? 0, since: data[0]?.timesheet_date ?? null };
  },
  follows: [{ table: 'timesheets' }],
  take: ({ row }) => Date.parse(String(row?.timesheet_date)) >= weekStart.getTime(),
  pauseMs: CROWD_PAUSE_MS,
});

interface Week {
  start: Date;
  end: Date;
  /** Whose hours are left out. */
  withoutIds: readonly string[];
}

function isOf({ start, end, withoutIds }: Week, row: object | null): row is TimesheetRow {
  const { timesheet_date, contractor, status } = (row ?? {}) as Partial<TimesheetRow>;
  const moment = Date.parse(timesheet_date ?? '');
  const isInside = moment >= start.getTime() && moment <= end.getTime();
  return (
    isInside && Boolean(contractor) && !withoutIds.includes(contractor!) && !OFF_THE_DESK.includes(status!)
  );
}

const idOf = ({ row, old }: LiveChange) => String(row?.id ?? old.id);

/** Null if the entry must be read, because the week doesn't know enough about it. */
function withRow(week: ReviewWeek, row: TimesheetRow): ReviewWeek | null {
  const mark = week.marks.get(row.id);
  if (mark?.sourceShiftId !== row.source_shift || mark.linkedEventId !== row.linked_event) return null;
  const held = week.groups.flatMap(({ entries }) => entries).find(({ id }) => id === row.id);
  if (!held && IN_REVIEW.includes(row.status)) return null;
  // The reviewer's own decisions come back as news, which change nothing.
  if (!held && mark.status === row.status && mark.timesheetDate === row.timesheet_date) return week;
  // Live news leave out long notes that haven't changed.
  const entry = mapRow({ ...row, notes: row.notes === undefined ? (held?.notes ?? null) : row.notes });
  const { scheduledStart, scheduledEnd, eventName, venueName, contractorDivision } = held ?? entry;
  const { eventTimeZone } = mark;
  const found = { scheduledStart, scheduledEnd, eventName, venueName, contractorDivision, eventTimeZone };
  return withEntry(week, { ...entry, ...found });
}

async function loadWeek(week: Week): Promise<ReviewWeek> {
  const [entries, others] = await Promise.all([
    allRows((first, last) =>
      within(week, selectTimesheets().in('status', IN_REVIEW)).range(first, last).throwOnError(),
    ).then((rows) => rows.map(mapRow)),
    readOthers(week),
  ]);
  const providers = await complete(entries, others);
  const marks = [...entries, ...others];
  return {
    groups: groupByProvider(entries, providers),
    summary: computeWeekSummary(marks),
    marks: new Map(marks.map((mark) => [mark.id, mark])),
    providers,
  };
}

/** Running and approved hours, which the calendar shows besides the queue. */
async function readOthers(week: Week) {
  const select = () =>
    getDataClient()
      .from('timesheets')
      .select('id, timesheet_date, status, source_shift, linked_event')
      .in('status', ['In Progress', 'Approved']);
  const rows = await allRows((first, last) => within(week, select()).range(first, last).throwOnError());
  return rows.map(({ id, timesheet_date, status, source_shift, linked_event }) => ({
    id,
    timesheetDate: timesheet_date,
    status,
    sourceShiftId: source_shift,
    linkedEventId: linked_event,
    scheduledStart: null,
    scheduledEnd: null,
    eventName: null,
    venueName: null,
    eventTimeZone: null,
  }));
}

function within<Query extends Filtered<Query>>({ start, end, withoutIds }: Week, query: Query): Query {
  return notOf(withoutIds, query)
    .gte('timesheet_date', start.toISOString())
    .lte('timesheet_date', end.toISOString())
    .order('timesheet_date')
    .order('time_start')
    .order('id');
}

function notOf<Query extends Pick<Filtered<Query>, 'not'>>(ids: readonly string[], query: Query): Query {
  return query.not('contractor', 'in', `(${ids.map((id) => JSON.stringify(id)).join(',')})`);
}

interface Filtered<Query> {
  gte(column: 'timesheet_date', value: string): Query;
  lte(column: 'timesheet_date', value: string): Query;
  not(column: 'contractor', operator: 'in', value: string): Query;
  order(column: 'timesheet_date' | 'time_start' | 'id'): Query;
}

/** Adds what other tables know of the entries, and returns their providers. */
async function complete(entries: Timesheet[], others: Parameters<typeof enrichTimesheets>[0] = []) {
  const [providers] = await Promise.all([
    resolveContractors(entries.map(({ contractor }) => contractor)),
    enrichTimesheets([...entries, ...others]),
    addQuestions(entries),
  ]);
  enrichContractorDivisions(entries, providers);
  return providers;
}
