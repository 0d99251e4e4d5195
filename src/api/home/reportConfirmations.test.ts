/** @jest-environment ./src/testing/withBackend.ts */
import { backend, signIn } from '@/testing/backend';

import { answerReport, deceasedCountIn, pendingReports } from './reportConfirmations';

const service = backend.serviceClient();

async function putAside(recipients: string[]): Promise<string> {
  const event = { event_name: 'Fair', progress_report_recipients: recipients };
  const { data } = await service
    .from('events')
    .insert({ bubble_id: crypto.randomUUID(), ...event })
    .select('id')
    .single()
    .throwOnError();
  const period = { period_start_at: '2026-07-04T18:00:00Z', period_end_at: '2026-07-04T20:00:00Z' };
  const { data: schedule } = await service
    .from('event_progress_report_schedules')
    .insert({ event_id: data.id, ...period })
    .select('id')
    .single()
    .throwOnError();
  const { data: request } = await service
    .from('report_confirmation_requests')
    .insert({ event_id: data.id, schedule_id: schedule.id, ...period, auto_deceased_count: 2 })
    .select('id')
    .single()
    .throwOnError();
  return request.id;
}

async function mailsTo(address: string) {
  const answer = await fetch(`${backend.url}/local/mail`, { headers: { apikey: backend.serviceKey } });
  const mails = (await answer.json()) as { to: string; text: string }[];
  return mails.filter(({ to }) => to === address).map(({ text }) => text);
}

test('of two who decide about a report the first one does: it is mailed once, with their count', async () => {
  const id = await putAside(['once@fair.test']);
  await signIn('maya@sentrova.test');
  expect(await pendingReports.load()).toEqual([]);
  await expect(answerReport(id, 'approve')).rejects.toThrow('not allowed');

  await signIn('marcus@sentrova.test');
  expect(await pendingReports.load()).toContainEqual(expect.objectContaining({ id, autoDeceasedCount: 2 }));
  await answerReport(id, 'approve', 1);
  // The first answer got lost, so the decision is sent again.
  await answerReport(id, 'approve', 1);
  await signIn('elena@sentrova.test');
  await expect(answerReport(id, 'reject')).rejects.toThrow('Marcus Hale has already approved this report.');
  expect(await mailsTo('once@fair.test')).toEqual([expect.stringContaining('Deceased: 1')]);
});

test('a report whose deaths have changed since somebody looked waits for another look', async () => {
  const id = await putAside(['changed@fair.test']);
  await signIn('marcus@sentrova.test');
  const change = { auto_deceased_count: 3 };
  await service.from('report_confirmation_requests').update(change).eq('id', id).throwOnError();
  for (const typed of [2, undefined]) {
    await expect(answerReport(id, 'approve', typed, 2)).rejects.toThrow('The charts now show 3 deceased.');
  }
  expect(await mailsTo('changed@fair.test')).toEqual([]);
  await answerReport(id, 'approve', 3, 3);
  expect(await mailsTo('changed@fair.test')).toEqual([expect.stringContaining('Deceased: 3')]);
});

test('a rejected report goes to nobody, and one for nobody is not called sent', async () => {
  await signIn('marcus@sentrova.test');
  const rejected = await putAside(['never@fair.test']);
  await answerReport(rejected, 'reject');
  await expect(answerReport(rejected, 'approve')).rejects.toThrow('already rejected');
  expect(await mailsTo('never@fair.test')).toEqual([]);

  const forNobody = await putAside([]);
  await expect(answerReport(forNobody, 'approve')).rejects.toThrow('Nobody gets');
  expect(await pendingReports.load()).toContainEqual(expect.objectContaining({ id: forNobody }));
});

test.each([
  ['2.9', 2],
  [' 0 ', 0],
  ['', undefined],
  ['-1', null],
  ['two', null],
])('"%s" as a count', (text, count) => {
  expect(deceasedCountIn(text)).toBe(count);
});
