/** @jest-environment ./src/testing/withBackend.ts */
import { randomUuid } from '@/lib/randomUuid';
import { backend, signIn } from '@/testing/backend';
import { inHours } from '@/testing/inHours';

import { answerReport, pendingReports } from '../home/reportConfirmations';
import { addSchedule, changeSchedule, combineDateAndTime, reportSchedules } from './reportSchedules';
import { textRecipients } from './textRecipients';

/**
 * The tests write rows and run functions through this client, while the app code they call uses
 * its own data client.
 */
const service = backend.serviceClient();
/**
 * Starts four hours ago and ended 36 seconds before this file was loaded, so a schedule with this
 * period is due at once.
 */
const PERIOD = {
  label: 'Day shift',
  period_start_at: inHours(-4),
  period_end_at: inHours(-0.01),
  enabled: true,
};

beforeAll(() => signIn('dario@sentrova.test'));

/** Makes an event that runs now and sends its reports to two addresses. */
async function startEvent(key: string): Promise<string> {
  // The key serves as both id and name, so charts, shifts and mail subjects can all be matched by
  // one string. The recipients mix both stored shapes, an object and a bare string. "nobody" has
  // no @ and must not get a mail.
  const { data } = await service
    .from('events')
    .insert({
      bubble_id: key,
      event_name: key,
      start_date: inHours(-5),
      end_date: inHours(5),
      time_zone: 'America/Denver',
      use_progress_reports: true,
      progress_report_recipients: [{ email: 'ops@kites.test' }, 'gate@kites.test', 'nobody'],
    })
    .select('id')
    .single()
    .throwOnError();
  return data.id;
}

/**
 * If a function fails, its data is null, so the comparison with an expected count fails as well.
 */
const run = (name: string) => service.functions.invoke(name).then(({ data }) => data as unknown);

interface Mail {
  to: string;
  subject: string;
  text?: string;
  files?: { content: string }[];
}

async function mailsAbout(event: string): Promise<Mail[]> {
  // The mailbox holds the mails of the other tests too, so each test needs an event name of its
  // own that doesn't occur in another's subjects.
  const answer = await fetch(`${backend.url}/local/mail`, { headers: { apikey: backend.serviceKey } });
  const mails = (await answer.json()) as Mail[];
  return mails.filter(({ subject }) => subject.includes(event));
}

async function addPatient(event: string, fields: object) {
  // The fields come last, so a test can override the defaults.
  const chart = { patient_first_name: 'Pat', patient_last_name: 'Doe', reference_event: event, ...fields };
  await service.from('charts').insert(chart).throwOnError();
}

test('a report goes out once when its period has ended, also if it is planned twice and changed later', async () => {
  const eventId = await startEvent('Kite Fest');
  const schedules = () => reportSchedules(eventId).load();
  await addPatient('Kite Fest', { intake_time: inHours(-1) });
  await addPatient('Kite Fest', { intake_time: inHours(-4.5) });
  // The first of these two left before the period began. The second leaves now, just after the
  // period's end, and so was still in care when it closed.
  for (const disposition_at of [inHours(-4.2), inHours(0)]) {
    const released = { disposition: 'Treated & Released', disposition_at };
    await addPatient('Kite Fest', { intake_time: inHours(-4.5), ...released });
  }
  // Released before the period like the first one above, but still waiting for transport, which
  // keeps this patient in care.
  const gotWorse = {
    disposition: 'Treated & Released',
    disposition_at: inHours(-4.2),
    pending_transport: true,
  };
  await addPatient('Kite Fest', { intake_time: inHours(-4.5), ...gotWorse });
  const id = randomUuid();
  await addSchedule(id, eventId, { ...PERIOD, period_end_at: inHours(1) });
  // Repeats the same id, as when a request is sent again. The second insert must be ignored, so
  // that one schedule remains.
  await addSchedule(id, eventId, { ...PERIOD, period_end_at: inHours(1) });
  // The period ends an hour from now, so nothing is due yet.
  expect(await run('progress-reports')).toEqual({ sent: 0 });

  const [planned, ...others] = await schedules();
  expect(others).toEqual([]);
  expect(planned).toMatchObject({ next_run_at: planned!.period_end_at, last_run_at: null });
  // Moves the end into the past, which makes the schedule due on the next run.
  await changeSchedule(planned!, PERIOD);
  expect(await run('progress-reports')).toEqual({ sent: 1 });
  // Saving a schedule that has already run, even as enabled, must not plan it again: its next run
  // stays null.
  await changeSchedule(planned!, { label: 'Renamed', enabled: true });
  expect(await run('progress-reports')).toEqual({ sent: 0 });
  expect(await schedules()).toMatchObject([{ next_run_at: null, last_run_at: expect.any(String) }]);

  const mails = await mailsAbout('Kite Fest');
  expect(mails.map(({ to }) => to).sort()).toEqual(['gate@kites.test', 'ops@kites.test']);
  // Of the five charts, one has its intake inside the period, an hour ago. The other four came in
  // half an hour before it began.
  expect(mails[0]!.text).toContain('Patients seen: 1 (5 since the event began)');
  // One patient left after the period and one waits for an ambulance, so both still count as in care.
  expect(mails[0]!.text).toContain('In care: 4');
  // The attachment arrives as base64, and a PDF starts with these five characters.
  expect(Buffer.from(mails[0]!.files![0]!.content, 'base64').subarray(0, 5).toString()).toBe('%PDF-');
});

test.each([
  ['is cancelled', 'Rained Off', { status: 'Cancelled' }],
  ['has moved to tomorrow', 'Rained On', { start_date: inHours(19), end_date: inHours(29) }],
])('of an event that %s nothing is sent', async (_, name, change) => {
  const eventId = await startEvent(name);
  // The hours from 0 to 23 cover the whole day, so if no text goes out, the reason is the change
  // to the event and not the time at which the test runs.
  const fields = {
    ...change,
    use_hourly_count_sms: true,
    hourly_count_sms_start_hour: 0,
    hourly_count_sms_end_hour: 23,
  };
  const { data: people } = await service.from('chat_users').select('id').eq('email', 'maya@sentrova.test');
  await service
    .from('events')
    .update({ ...fields, hourly_count_sms_recipients: people!.map(({ id }) => id as string) })
    .eq('id', eventId)
    .throwOnError();
  // This period is already over, so the report would be due if the event itself didn't prevent it.
  await addSchedule(randomUuid(), eventId, PERIOD);
  expect(await run('progress-reports')).toEqual({ sent: 0 });
  expect(await run('hourly-counts')).toEqual({ texted: 0 });
});

test('a report of the day before the event is sent when somebody works then', async () => {
  const eventId = await startEvent('Stage Build');
  // The event is moved just as in the case above where nothing is sent. What differs is the
  // confirmed shift, which covers the whole period.
  const tomorrow = { start_date: inHours(19), end_date: inHours(29) };
  await service.from('events').update(tomorrow).eq('id', eventId).throwOnError();
  const times = { shift_start_date: inHours(-5), shift_end_date: inHours(3) };
  const shift = { bubble_id: 'build', event: 'Stage Build', status: 'Confirmed', ...times };
  await service.from('shifts').insert(shift).throwOnError();
  await addSchedule(randomUuid(), eventId, PERIOD);
  expect(await run('progress-reports')).toEqual({ sent: 1 });
});

test('a report that tells of a death waits for somebody to confirm it', async () => {
  const eventId = await startEvent('Boat Race');
  // The intake is before the period, but the discharge an hour ago is inside it, and that is what
  // makes the death count.
  await addPatient('Boat Race', {
    intake_time: inHours(-6),
    discharge_time: inHours(-1),
    patient_deceased: true,
  });
  await addSchedule(randomUuid(), eventId, PERIOD);
  expect(await run('progress-reports')).toEqual({ sent: 0 });
  // The second run must neither send the report nor ask again, so a single request is expected
  // below.
  expect(await run('progress-reports')).toEqual({ sent: 0 });
  expect(await mailsAbout('Boat Race')).toEqual([]);
  const waiting = async () =>
    (await service.from('report_confirmation_requests').select('*').eq('event_id', eventId)).data;
  expect(await waiting()).toMatchObject([{ status: 'pending', auto_deceased_count: 1 }]);
  // The time of the discharge is corrected twice. In the end, the chart turns out to have been marked in error.
  const corrections = [
    [{ discharge_time: inHours(-6) }, 0],
    [{ discharge_time: inHours(-1) }, 1],
    [{ patient_deceased: false }, 0],
  ] as const;
  // Six hours ago is before the period, so the count drops to 0, and an hour ago brings it back to
  // 1. No function runs in between: the count has to follow the chart by itself. The request stays
  // pending even at 0.
  for (const [changes, auto_deceased_count] of corrections) {
    await service.from('charts').update(changes).eq('reference_event', 'Boat Race').throwOnError();
    expect(await waiting()).toMatchObject([{ status: 'pending', auto_deceased_count }]);
  }
});

test('a death that is charted after its report has gone out waits in one later report, until that has told of it', async () => {
  const eventId = await startEvent('Night Run');
  /**
   * Schedules reports about these periods. Returns how many are sent at once, and the number of deaths in each report that
   * waits.
   */
  async function report(...periods: [from: number, to: number][]) {
    for (const [from, to] of periods) {
      const period = { period_start_at: inHours(from), period_end_at: inHours(to) };
      await addSchedule(randomUuid(), eventId, { ...PERIOD, ...period });
    }
    // One run handles all the schedules just added, so the result shows how they share the deaths
    // between them.
    const sent = await run('progress-reports');
    return [sent, (await waiting()).map(({ autoDeceasedCount }) => autoDeceasedCount)];
  }
  // Reports of other events may be waiting too, such as the one the test before leaves pending.
  const waiting = async () =>
    (await pendingReports.load()).filter(({ eventName }) => eventName === 'Night Run');
  const die = (hours: number) =>
    addPatient('Night Run', { disposition: 'Patient Deceased', disposition_at: inHours(hours) });

  // This death lies before the first period, and no report has gone out yet. It holds up nothing
  // here and is not counted later either.
  await die(-4.5);
  expect(await report([-4, -3])).toEqual([{ sent: 1 }, []]);
  // Falls into the period from -4 to -3, whose report has just gone out. Of the next two reports,
  // one is sent and one waits with this death.
  await die(-3.5);
  expect(await report([-3, -2], [-2, -1])).toEqual([{ sent: 1 }, [1]]);
  // A rejected report has told nobody, so the same period scheduled again must wait with the same
  // death.
  await answerReport((await waiting())[0]!.id, 'reject');
  expect(await report([-2, -1])).toEqual([{ sent: 0 }, [1]]);
  // This death is charted while a report waits.
  await die(-3.4);
  // Marks all three charts as deceased in a second way. The count still becomes 2: nobody is
  // counted twice, and the death from before the first period stays out.
  await service
    .from('charts')
    .update({ patient_deceased: true })
    .eq('reference_event', 'Night Run')
    .throwOnError();
  expect((await waiting())[0]).toMatchObject({ autoDeceasedCount: 2 });
  await answerReport((await waiting())[0]!.id, 'approve');

  const told = await mailsAbout('Night Run');
  expect(told.at(-1)!.text).toContain('Deceased: 2 (may include earlier deaths not yet reported)');

  // A report of the whole day includes its deaths, even if other reports have already told of them.
  expect(await report([-4, -0.5], [-1, -0.5])).toEqual([{ sent: 1 }, [2]]);
  await answerReport((await waiting())[0]!.id, 'approve');
  // This builds the request, which is sent when it is awaited below. The schedules that began four
  // hours ago remain, among them the approved one of the whole day, so its deaths still count as
  // told.
  const sent = service.from('event_progress_report_schedules').delete().eq('event_id', eventId);
  await sent.gt('period_start_at', inHours(-3.9)).throwOnError();
  expect(await report([-0.5, -0.2])).toEqual([{ sent: 1 }, []]);
  await die(-3.3);
  // Both schedules have the same period, yet the late death holds up just one of them.
  expect(await report([-0.2, -0.1], [-0.2, -0.1])).toEqual([{ sent: 1 }, [1]]);
});

test('the hourly count is texted once an hour, by the clock of the event', async () => {
  // The "h23" cycle writes midnight as 00 and not 24, so the number stays within 0 to 23.
  const hourIn = (zone: string) =>
    Number(new Intl.DateTimeFormat('en-US', { hour: '2-digit', hourCycle: 'h23', timeZone: zone }).format());
  await startEvent('Corn Maze');
  await addPatient('Corn Maze', {});
  // This patient has left, though the chart is still open.
  await addPatient('Corn Maze', { disposition: 'Treated & Released', disposition_at: inHours(-1) });
  // Sorted by address, Grace comes first, then Maya, then Nico. The index used below and the
  // expected list rely on this order.
  const { data: people } = await service
    .from('chat_users')
    .select('id, phone_e164')
    .in('email', ['maya@sentrova.test', 'nico@sentrova.test', 'grace@sentrova.test'])
    .order('email')
    .throwOnError();
  // Grace wants no texts, and Maya has never said whether she does.
  await service.from('users').update({ sms_enabled: null }).eq('email', 'maya@sentrova.test').throwOnError();
  // Grace answers STOP from her own number, which has to turn her texts off.
  await fetch(`${backend.url}/local/phone`, {
    method: 'POST',
    headers: { apikey: backend.serviceKey },
    body: JSON.stringify({ from: people[0]!.phone_e164, text: 'STOP' }),
  });
  const recipients = await textRecipients(people.map(({ id }) => id as string)).load();
  // Maya's unset choice doesn't count as a refusal. Nico is not marked either, since this looks at
  // the phone number and the setting alone.
  expect(recipients.map(({ unreached }) => unreached)).toEqual(['texts off', undefined, undefined]);
  const hour = hourIn('America/Denver');
  // Start and end are the same hour, so the texts are allowed during that one hour.
  const change = (from: number) =>
    service
      .from('events')
      .update({
        use_hourly_count_sms: true,
        hourly_count_sms_recipients: people.map(({ id }) => id as string),
        hourly_count_sms_start_hour: from,
        hourly_count_sms_end_hour: from,
      })
      .eq('bubble_id', 'Corn Maze')
      .throwOnError();
  // The remainder turns 23 + 1 into 0. The window is then the next hour, so nothing may go out
  // now.
  await change((hour + 1) % 24);
  expect(await run('hourly-counts')).toEqual({ texted: 0 });
  await change(hour);
  // Nico has left the firm and gets no text either, so there is only Maya's.
  expect(await run('hourly-counts')).toEqual({ texted: 1 });
  // The hour hasn't changed, so a second run must not text again.
  expect(await run('hourly-counts')).toEqual({ texted: 0 });
  expect(await mailsAbout('Corn Maze')).toMatchObject([
    { subject: expect.stringContaining(': 2 patients, 1 in care') },
  ]);
});

test.each([
  ['2026-07-04T02:00:00Z', '19:30', '2026-07-04T01:30:00.000Z'],
  ['2026-07-04T02:00:00Z', 'evening', '2026-07-04T02:00:00.000Z'],
  ['someday', '19:30', null],
])('an event on %s at %s, by the clock of its place, is at %s', (date, time, instant) => {
  // In Denver, 02:00 UTC on July 4 is 20:00 on July 3. So 19:30 belongs to July 3 and is 01:30 UTC
  // on July 4. A time that can't be read leaves the instant as it is, and a date that can't be
  // read gives null.
  expect(combineDateAndTime(date, time, 'America/Denver')).toBe(instant);
});
