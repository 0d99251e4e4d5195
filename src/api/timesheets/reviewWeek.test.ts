/** @jest-environment ./src/testing/withBackend.ts */
import { setTimeout as wait } from 'node:timers/promises';

import { expectNews, followRead, isKeptRight } from '@/services/data/followRead';
import { loadNow, queries } from '@/services/data/reads';
import { backend, signIn } from '@/testing/backend';
import { MAYA, SOFIA } from '@/testing/people';

import { reviewWeek } from './reviewWeek';
import { getWeekStart } from './timesheet';

/**
 * The service client stands for everybody else: it makes the changes that the reviewer's store has
 * to hear of.
 */
const service = backend.serviceClient();
const weekStart = getWeekStart(new Date(2024, 4, 15));
/**
 * Nine o'clock on a day counted from the week's Monday: `on(0)` is Monday, `on(4)` is Friday, and
 * `on(9)` already lies in the next week.
 */
const on = (day: number) => new Date(weekStart.getTime() + (day * 24 + 9) * 3_600_000).toISOString();
const hours = (fields: object = {}) => ({
  contractor: MAYA,
  status: 'Pending',
  timesheet_date: on(1),
  time_interval: 3600,
  ...fields,
});

test('what others do to single entries shows without the week being read again', async () => {
  const sofia = await signIn('sofia@sentrova.test');
  // Event names and zones aren't columns of a timesheet, so the comparison at the end also covers
  // what the store must keep when a bare live row replaces an entry.
  const event = { bubble_id: 'late-show', event_name: 'Late Show', time_zone: 'America/Denver' };
  await service.from('events').insert(event).throwOnError();
  const kept = ['approved', 'rejected', 'corrected', 'moved away', 'discarded', 'deleted', 'untouched'];
  const { data } = await service
    .from('timesheets')
    .insert(kept.map((task, day) => hours({ task, timesheet_date: on(day % 3), linked_event: 'late-show' })))
    .select('id, task')
    .throwOnError();
  // The task serves as a handle for the row's id, so it must stay unique among the entries and no
  // change may overwrite it.
  const change = (task: string, fields: object) =>
    service
      .from('timesheets')
      .update(fields)
      .eq('id', data.find((row) => row.task === task)!.id)
      .throwOnError();

  const week = reviewWeek({ userId: SOFIA, chatUserId: sofia }, weekStart);
  await loadNow(week);
  const stop = followRead(week);
  const isShown = async (text: string) => {
    await wait(100);
    return JSON.stringify(week.current()!.groups).includes(text);
  };
  // Until the live connection stands, nobody hears of changes.
  do await change('untouched', { notes: 'Connected' });
  while (!(await isShown('Connected')));
  // Taken once the connection stands. Another load of the whole week through the cache would move
  // this time, which the last expectation would notice.
  const loadedAt = queries.getQueryState(week.name)!.dataUpdatedAt;

  await change('approved', { status: 'Approved' });
  await change('rejected', { status: 'Rejected', notes: '[Rejected: Duplicate entry]' });
  // Friday is still in this week, so the entry stays with its new length and day. The next change
  // goes to `on(9)`, which takes its entry out of the week.
  await change('corrected', { time_interval: 7200, timesheet_date: on(4) });
  await change('moved away', { timesheet_date: on(9) });
  await change('discarded', { status: 'Discarded' });
  await service.from('timesheets').delete().eq('task', 'deleted').throwOnError();
  // The reviewer's own hours must stay out, and running ones only count in the summary. The week
  // holds no mark for a new entry, so `last` shows only after the delayed read of single entries.
  await service
    .from('timesheets')
    .insert([
      hours({ contractor: SOFIA, task: 'own' }),
      hours({ contractor: 'somebody', status: 'In Progress', task: 'running' }),
      hours({ contractor: 'somebody', linked_event: 'late-show', task: 'last' }),
    ])
    .throwOnError();
  while (!(await isShown('last')));
  expect(isKeptRight(week)).toBe(true);
  // If the live connection is silent about what the reviewer does, it may have broken.
  expectNews(week.name[0]);
  expect(isKeptRight(week)).toBe(false);
  await change('untouched', { notes: 'Heard' });
  while (!(await isShown('Heard')));
  expect(isKeptRight(week)).toBe(true);
  stop();

  const { groups, summary } = week.current()!;
  const fresh = await week.load();
  const byDate = (a: { date: string }, b: { date: string }) => a.date.localeCompare(b.date);
  // Day 2 loses both its entries, `corrected` and `deleted`. A fresh load doesn't know that day,
  // while a summary kept by single changes may still list it with zeros.
  const counted = summary.days.filter(({ pending, approved }) => pending + approved > 0);
  expect(groups).toEqual(fresh.groups);
  expect(counted.sort(byDate)).toEqual(fresh.summary.days.sort(byDate));
  expect(summary.approvedCount).toBe(1);
  expect(queries.getQueryState(week.name)!.dataUpdatedAt).toBe(loadedAt);
});
