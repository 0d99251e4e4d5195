/** @jest-environment ./src/testing/withBackend.ts */
import { getDataClient } from '@/services/supabaseData';
import { backend, signIn } from '@/testing/backend';

import {
  endAdminTimesheet,
  getActiveAdminTimesheet,
  startAdminTimesheet,
  updateAdminTimesheet,
} from './adminTimesheets';
import { getMissedTimesheetConfig, getMissedTimesheetPasses, submitMissedTimesheet } from './missed';
import { editTimesheetByReviewer, reinstateTimesheet, rejectTimesheet } from './review';
import { enterOffTime } from './offTime';
import { logMissedCheckout, resubmitTimesheet, updateShiftNotes, withdrawOwnTimesheet } from './own';
import { fetchTimesheetById } from './queries';

/**
 * This client writes rows straight to the tables, for states that a signed-in provider can't
 * create, such as an approved entry or a start 60 hours back.
 */
const service = backend.serviceClient();
/**
 * A negative number gives a moment ahead: hoursAgo(-2) is two hours from now.
 */
const hoursAgo = (hours: number) => new Date(Date.now() - hours * 3_600_000);
/** About two hours: the calls take some time too. */
const TWO_HOURS: number = expect.closeTo(2 * 3600, -2);

/**
 * Maya's account id, which timesheets carry as `contractor`. It is set anew before each test.
 */
let maya: string;
beforeEach(async () => {
  // The filter matches every row that has an id, so the table is emptied. A clock left over from
  // an earlier test would otherwise be what the next start gets back.
  await service.from('timesheets').delete().not('id', 'is', null).throwOnError();
  // Some tests end with Sofia signed in, so the session goes back to Maya each time.
  maya = await signIn('maya@sentrova.test');
});

/**
 * Answers the id of the running entry, which is an older one if a clock already runs.
 */
const start = (category: string) =>
  startAdminTimesheet({ contractorAuthId: maya, category, location: null, linkedEvent: null });

test('office work runs once, by the server’s clock, until it is handed in', async () => {
  // The next date turned into text on this side reads 2020. If the start were taken from the
  // device, the check on `timeStart` below would fail.
  jest.spyOn(Date.prototype, 'toISOString').mockReturnValueOnce('2020-01-01T00:00:00Z');
  const id = await start('Chart Review');
  // A second start gives back the running entry and changes nothing in it: the category expected
  // below is still 'Chart Review', not 'Load In'.
  expect(await start('Load In')).toBe(id);
  await updateAdminTimesheet(id, { notes: 'Audits' });
  const running = await getActiveAdminTimesheet(maya);
  expect(running).toMatchObject({ id, category: 'Chart Review', notes: 'Audits', status: 'In Progress' });
  expect(Date.parse(running!.timeStart)).toBeGreaterThan(Date.now() - 60_000);

  await updateAdminTimesheet(id, { category: 'Load Out' });
  // Ending with null keeps the notes written earlier, so 'Audits' is still there once the entry is
  // submitted.
  await endAdminTimesheet(id, null);
  expect(await getActiveAdminTimesheet(maya)).toBeNull();
  const ended = await fetchTimesheetById(id);
  expect(ended).toMatchObject({ status: 'Submitted', task: 'Load Out', notes: 'Audits' });
  // The phone asks again when it got no answer.
  await endAdminTimesheet(id, null);
  // The repeated call succeeds but doesn't move the end, so a retry can't lengthen the hours.
  expect((await fetchTimesheetById(id))!.timeEnd).toBe(ended!.timeEnd);

  // The second withdrawal must pass as well, because `withdrawOwnTimesheet` sends its call again
  // when an answer is lost.
  await withdrawOwnTimesheet(id);
  await withdrawOwnTimesheet(id);
  await expect(updateAdminTimesheet(id, { notes: 'x' })).rejects.toThrow('can no longer be changed');
});

test('of two phones that start at once both get the one that runs', async () => {
  // Which of the two categories wins is left open. Only the shared id counts.
  const [one, other] = await Promise.all([start('Chart Review'), start('Load In')]);
  expect(one).toBe(other);
});

test('past the app nobody gives themselves hours', async () => {
  const id = await start('Chart Review');
  // The same client the app uses, with Maya's session, but writing to the table directly instead
  // of calling a procedure.
  const timesheets = () => getDataClient().from('timesheets');
  const now = new Date().toISOString();
  // Each insert below changes or adds a single field of this row, so a refusal points to that
  // field.
  const own = {
    type: 'admin',
    status: 'In Progress',
    contractor: maya,
    time_start: now,
    timesheet_date: now,
  };
  // Building a request doesn't send it. Each one goes out when the loop below awaits it, so they
  // run one after the other.
  const forbidden = [
    timesheets().insert({ ...own, status: 'Approved' }),
    timesheets().insert({ ...own, type: 'shift' }),
    timesheets().insert({ ...own, contractor: crypto.randomUUID() }),
    timesheets().insert({ ...own, time_interval: 90_000 }),
    timesheets().update({ status: 'Approved' }).eq('id', id),
    timesheets().update({ time_start: '2020-01-01' }).eq('id', id),
    timesheets().update({ questions: [] }).eq('id', id),
    timesheets().delete().eq('id', id),
  ];
  // 42501 is the Postgres code for insufficient privilege. Without `throwOnError` the client hands
  // the error back in the answer, where it can be compared.
  for (const request of forbidden) expect((await request).error).toMatchObject({ code: '42501' });
  // This update is accepted, but its values don't stand: the entry comes out as submitted, with an
  // end of about now instead of 2030.
  await timesheets().update({ time_end: '2030-01-01', status: 'In Progress' }).eq('id', id).throwOnError();
  const entry = await fetchTimesheetById(id);
  expect(entry!.status).toBe('Submitted');
  expect(Date.parse(entry!.timeEnd!)).toBeLessThan(Date.now() + 60_000);
});

test('work that ran for days isn’t ended by a tap: its owner says when they finished', async () => {
  const id = await start('Chart Review');
  // Only the service client can move the start back. The owner's own attempt to change
  // `time_start` is refused in the test above.
  await service
    .from('timesheets')
    .update({ time_start: hoursAgo(60).toISOString() })
    .eq('id', id)
    .throwOnError();
  await expect(endAdminTimesheet(id, null)).rejects.toThrow('enter when you finished');
  // From 60 to 58 hours ago makes two hours, or 7200 seconds. The matcher's precision of -2
  // accepts a difference of less than 50 seconds.
  await logMissedCheckout(id, hoursAgo(58));
  expect(await fetchTimesheetById(id)).toMatchObject({ status: 'Submitted', durationSeconds: TWO_HOURS });
});

test('what somebody did until they were deactivated waits for review, and they can say when a forgotten clock ended', async () => {
  const deactivate = (disabled: boolean) =>
    service.from('users').update({ disabled }).eq('auth_user_id', maya).throwOnError();
  // Backdates the entry, then switches the account off and on again. What the entry looks like
  // afterwards is the work of the deactivation, and Maya can act again.
  const leave = async (id: string, began: Date) => {
    await service.from('timesheets').update({ time_start: began.toISOString() }).eq('id', id).throwOnError();
    await deactivate(true);
    await deactivate(false);
    return fetchTimesheetById(id);
  };
  // After two hours the deactivation itself sets the end, so the duration is complete.
  const today = await leave(await start('Chart Review'), hoursAgo(2));
  expect(today).toMatchObject({ status: 'Submitted', durationSeconds: TWO_HOURS });
  const forgotten = await start('Load In');
  // After 60 hours no end is guessed. The entry is submitted with an empty one, which its owner
  // fills in afterwards.
  expect(await leave(forgotten, hoursAgo(60))).toMatchObject({ status: 'Submitted', timeEnd: null });
  await logMissedCheckout(forgotten, hoursAgo(58));
  expect(await fetchTimesheetById(forgotten)).toMatchObject({ durationSeconds: TWO_HOURS });
});

test('a clock that waits for its end doesn’t run: another one can, whatever becomes of the first', async () => {
  const began = hoursAgo(60).toISOString();
  // Submitted without `time_end`, the state in which a deactivation leaves a clock that was
  // forgotten for 60 hours.
  const row = { type: 'admin', status: 'Submitted', contractor: maya, time_start: began };
  const { data: forgotten } = await service
    .from('timesheets')
    .insert(row)
    .select('id')
    .single()
    .throwOnError();
  const id = await start('Chart Review');
  // Checks as Maya that the new clock is the active one and that another start leads back to it.
  // It leaves Maya signed in, so Sofia has to sign in again before each step of the review.
  const runsAlone = async () => {
    await signIn('maya@sentrova.test');
    expect(await getActiveAdminTimesheet(maya)).toMatchObject({ id, category: 'Chart Review' });
    expect(await start('Load In')).toBe(id);
  };
  await runsAlone();
  await signIn('sofia@sentrova.test');
  await rejectTimesheet(forgotten.id, 'Needs revision');
  await runsAlone();
  await signIn('sofia@sentrova.test');
  expect(await reinstateTimesheet(forgotten.id)).toBe('Submitted');
  await editTimesheetByReviewer({ timesheetId: forgotten.id, changes: { notes: 'When did you finish?' } });
  await runsAlone();
  await endAdminTimesheet(id, null);
  // The forgotten entry still has no end here, yet it doesn't count as active.
  expect(await getActiveAdminTimesheet(maya)).toBeNull();
  await logMissedCheckout(forgotten.id, hoursAgo(58));
  expect(await fetchTimesheetById(forgotten.id)).toMatchObject({ durationSeconds: TWO_HOURS });
});

test('hours stay with their owner when the account goes', async () => {
  const id = await start('Chart Review');
  const people = service.from('users');
  const { data: person } = await people.select('id, bubble_user_id').eq('auth_user_id', maya).single();
  // Clearing the account id stands for the account's end. The entry's `contractor` is then
  // expected to have changed to the person's other id.
  await people.update({ auth_user_id: null }).eq('id', person!.id).throwOnError();
  const { data } = await service.from('timesheets').select('contractor').eq('id', id).single();
  expect(data).toEqual({ contractor: person!.bubble_user_id });
  // The link is restored because other tests find Maya's row by her account id.
  await people.update({ auth_user_id: maya }).eq('id', person!.id).throwOnError();
});

test('a missing end is checked before it counts', async () => {
  const began = hoursAgo(5);
  const { data } = await service
    .from('timesheets')
    .insert({ type: 'shift', status: 'In Progress', contractor: maya, time_start: began.toISOString() })
    .select('id')
    .single()
    .throwOnError();
  await expect(logMissedCheckout(data.id, hoursAgo(-2))).rejects.toThrow('in the future');
  // The shift began five hours ago, so an end four hours later lies one hour back and isn't
  // refused as future.
  await enterOffTime(data.id, new Date(began.getTime() + 4 * 3_600_000), '[Manual clock-in: Sofia]');
  // Only the system writes in square brackets, so the provider's become round ones.
  const closed = {
    status: 'Pending',
    durationSeconds: 4 * 3600,
    notes: '[Check-out: (Manual clock-in: Sofia)]',
  };
  expect(await fetchTimesheetById(data.id)).toMatchObject(closed);
  // The entry is now 'Pending', and only a rejected one can be sent to review again.
  await expect(resubmitTimesheet(data.id, '')).rejects.toThrow('Only a rejected timesheet');
});

test('also hours that were discarded can be explained, but not approved ones, which nobody reads', async () => {
  const row = { type: 'shift', status: 'Discarded', contractor: maya, time_start: hoursAgo(3).toISOString() };
  const { data } = await service.from('timesheets').insert(row).select('id').single().throwOnError();
  await updateShiftNotes(data.id, 'I was at the wrong gate');
  await service.from('timesheets').update({ status: 'Approved' }).eq('id', data.id).throwOnError();
  await expect(updateShiftNotes(data.id, 'I stayed longer')).rejects.toThrow('already approved');
  // The refused note has left the earlier one in place.
  expect((await fetchTimesheetById(data.id))!.notes).toBe('I was at the wrong gate');
});

describe('forgotten hours', () => {
  // Once, the sentence has 68 characters, too few for the minimum of 100. Twice makes 136.
  const explanation = 'I packed the tents after the game and my phone had no battery left. '.repeat(2);
  const hours = (from: number, to: number) => ({
    category: 'Load Out',
    timeStart: hoursAgo(from),
    timeEnd: hoursAgo(to),
    explanation,
  });

  test('each takes a pass, and without one the way is closed', async () => {
    expect(await getMissedTimesheetPasses()).toMatchObject({ used: 0, limit: 2, remaining: 2 });
    // Kept in a constant because `hours` reads the clock on each call. The second submission has
    // to carry exactly the same times to count as the same hours.
    const first = hours(30, 28);
    const answer = (await submitMissedTimesheet(first)) as { id: string };
    const better = `${explanation}Grace was there.`;
    // The same hours sent again answer with the same id, replace the explanation and take no
    // second pass.
    expect(await submitMissedTimesheet({ ...first, explanation: better })).toEqual(answer);
    expect((await fetchTimesheetById(answer.id))!.notes).toBe(better);
    expect(await getMissedTimesheetPasses()).toMatchObject({ used: 1, remaining: 1 });
    // One pass is left, and two ask for it at once.
    const outcomes = await Promise.allSettled([
      submitMissedTimesheet(hours(10, 9)),
      submitMissedTimesheet(hours(8, 7)),
    ]);
    // Either one may win, hence the sorting. The two spans don't overlap, so the refusal comes
    // from the passes alone.
    expect(outcomes.map(({ status }) => status).sort()).toEqual(['fulfilled', 'rejected']);
    await expect(submitMissedTimesheet(hours(6, 5))).rejects.toThrow('passes remaining');
    const { refreshAt, remaining } = await getMissedTimesheetPasses();
    expect(remaining).toBe(0);
    // The weekday is read in New York time, so the result doesn't depend on the zone of the
    // machine that runs the test.
    const weekday = refreshAt.toLocaleDateString('en-US', { weekday: 'long', timeZone: 'America/New_York' });
    expect(weekday).toBe('Sunday');
    expect(refreshAt.getTime()).toBeGreaterThan(Date.now());
  });

  test('what was rejected is handed in anew, and then only the new one counts', async () => {
    const hoursWorked = { ...hours(30, 28), explanation: `[Manual clock-in: Sofia] ${explanation}` };
    const { id: rejected } = (await submitMissedTimesheet(hoursWorked)) as { id: string };
    await signIn('sofia@sentrova.test');
    await rejectTimesheet(rejected, 'Wrong activity type');
    await signIn('maya@sentrova.test');
    // The same span is accepted again because the rejected entry no longer blocks it.
    const { id } = (await submitMissedTimesheet({ ...hoursWorked, category: 'Load In' })) as { id: string };
    expect((await fetchTimesheetById(id))!.notes).toMatch(/^\(Manual clock-in: Sofia\) I packed/);
    // From here on the new entry holds the span. The old one can't come back, neither through its
    // owner nor through a reviewer, until the new one is rejected too.
    await expect(resubmitTimesheet(rejected, '')).rejects.toThrow('overlaps another timesheet: Load In');
    await signIn('sofia@sentrova.test');
    await expect(reinstateTimesheet(rejected)).rejects.toThrow('overlaps another timesheet: Load In');
    await rejectTimesheet(id, 'Duplicate entry');
    expect(await reinstateTimesheet(rejected)).toBe('Submitted');
    await signIn('maya@sentrova.test');
  });

  // Each row breaks one rule. The first explanation has 101 characters but 99 without its outer
  // spaces, 14 to 1 hours ago makes 13 where 12 are allowed, and 15 days ago lies outside a window
  // of 14.
  test.each([
    ['Explanation must be', { ...hours(5, 4), explanation: ` ${'x'.repeat(99)} ` }],
    ['Duration must be', hours(4, 4)],
    ['Duration cannot exceed', hours(14, 1)],
    ['submission window', hours(15 * 24, 15 * 24 - 1)],
    ['in the future', hours(1, -2)],
    ['overlaps', hours(3, 1)],
  ])('are refused when they break a rule: %s', async (refusal, entry) => {
    // The other shift is filed under a different kind of id than `maya`, so the overlap has to be
    // found across a person's ids.
    const other = { type: 'shift', status: 'Approved', contractor: '1700000000000x000000000000000001' };
    const times = { time_start: hoursAgo(2).toISOString(), time_end: hoursAgo(0.5).toISOString() };
    // The row covers 2 to 0.5 hours ago and so meets the entry from 3 to 1 hours ago. It is added
    // for this case only, as it would also collide with the one that reaches into the future.
    if (refusal === 'overlaps') {
      await service
        .from('timesheets')
        .insert({ ...other, ...times })
        .throwOnError();
    }
    await expect(submitMissedTimesheet(entry)).rejects.toThrow(refusal);
  });

  test('the firm’s rules hold, and the usual ones where they make no sense', async () => {
    const usual = {
      passesPerWeek: 2,
      windowDays: 14,
      minExplanationLength: 100,
      minDurationMinutes: 1,
      maxDurationHours: 12,
    };
    const setting = service.from('app_settings');
    // Zero passes and 'many' hours make no sense and give way to the usual 2 and 12. The text '7'
    // is read as the number 7.
    const value = { passes_per_week: 0, window_days: '7', max_duration_hours: 'many' };
    await setting.update({ value }).eq('key', 'scheduling.missed_timesheet').throwOnError();
    expect(await getMissedTimesheetConfig()).toEqual({ ...usual, windowDays: 7 });
    await expect(submitMissedTimesheet(hours(9 * 24, 9 * 24 - 1))).rejects.toThrow('window of 7 days');
    await setting.delete().eq('key', 'scheduling.missed_timesheet').throwOnError();
    expect(await getMissedTimesheetConfig()).toEqual(usual);
    // Nine days back was refused with a window of 7 days and passes now that the usual 14 apply
    // again.
    await submitMissedTimesheet(hours(9 * 24, 9 * 24 - 1));
  });
});
