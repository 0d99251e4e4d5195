/** @jest-environment ./src/testing/withBackend.ts */
import { backend, signIn } from '@/testing/backend';
import { loseAnswer } from '@/testing/lostAnswer';
import { MAYA } from '@/testing/people';

import { projectNotes, updateProject } from './projects/projects';
import { submitShiftWrapUp } from './shifts/actions';
import { pendingTexts } from './texting/logs';
import { reassignConversation } from './texting/marks';
import { endAdminTimesheet, startAdminTimesheet } from './timesheets/adminTimesheets';
import { checkOutWithBackdatedTime, extendShift } from './timesheets/offTime';
import { withdrawOwnTimesheet } from './timesheets/own';

const service = backend.serviceClient();
const hoursAgo = (hours: number) => new Date(Date.now() - hours * 3_600_000);

/** Adds a shift on which Maya is working. */
async function addShift(): Promise<string> {
  const bubble_id = crypto.randomUUID();
  const times = { shift_start_date: hoursAgo(5).toISOString(), shift_end_date: hoursAgo(1).toISOString() };
  await service.from('shifts').delete().eq('provider', MAYA).throwOnError();
  await service
    .from('shifts')
    .insert({ bubble_id, provider: MAYA, status: 'In Progress', clock_in: times.shift_start_date, ...times })
    .throwOnError();
  return bubble_id;
}

async function stepsOf(shiftId: string, action: string) {
  const steps = service.from('activity_events').select('action').eq('entity_id', shiftId);
  return (await steps.eq('action', action).throwOnError()).data;
}

/** Each case does something whose answer gets lost, and returns the records that came of it. */
const cases: [what: string, email: string, act: () => Promise<unknown[]>][] = [
  [
    'works on after the end of a shift',
    'maya',
    async () => {
      const id = await addShift();
      loseAnswer('rpc/shift_extend_tx');
      await extendShift(id, { latitude: 40, longitude: -74 });
      return stepsOf(id, 'extended');
    },
  ],
  [
    'reports what happened on a shift',
    'maya',
    async () => {
      const id = await addShift();
      loseAnswer('v1/shifts', 1, 'PATCH');
      expect(await submitShiftWrapUp(id, { notes: 'Calm', releasedBy: 'Sofia' })).toMatchObject({
        success: true,
      });
      const reported = service.from('shifts').select('id').eq('wrap_up_notes', 'Calm');
      return (await reported.throwOnError()).data;
    },
  ],
  [
    'says when a shift ended',
    'maya',
    async () => {
      const id = await addShift();
      loseAnswer('rpc/', 2);
      await checkOutWithBackdatedTime(id, hoursAgo(1.5));
      const ended = service.from('timesheets').select('id').not('time_end', 'is', null);
      const { data: shift } = await service
        .from('shifts')
        .select('id')
        .eq('bubble_id', id)
        .single()
        .throwOnError();
      return (await ended.eq('source_shift', shift.id).throwOnError()).data;
    },
  ],
  [
    'takes office work back',
    'maya',
    async () => {
      const contractorAuthId = await signIn('maya@sentrova.test');
      const start = { contractorAuthId, category: 'Load In', location: null, linkedEvent: null };
      const id = await startAdminTimesheet(start);
      await endAdminTimesheet(id, null);
      loseAnswer('rpc/timesheet_withdraw_own');
      await withdrawOwnTimesheet(id);
      const steps = service.from('timesheet_history').select('new_value').eq('timesheet_id', id);
      return (await steps.throwOnError()).data;
    },
  ],
  [
    'decides about a project',
    'sofia',
    async () => {
      const { data } = await service
        .from('projects')
        .select('id')
        .neq('project_status', 'Cancelled')
        .limit(1);
      const { id } = data![0]!;
      const before = (await projectNotes(id).load()).length;
      loseAnswer('v1/projects', 1, 'PATCH');
      await updateProject(id, { project_status: 'Cancelled' });
      return (await projectNotes(id).load()).slice(before);
    },
  ],
  [
    'gives a text to a team',
    'ada',
    async () => {
      const [text] = await pendingTexts.load();
      loseAnswer('rpc/assign_pending_to_channel');
      // 0 would mean that a colleague had already given the text to a team.
      expect(await reassignConversation('sch', text!.fromNumber, 'pending', text!.id)).toBeGreaterThan(0);
      const there = service
        .from('communication_logs')
        .select('id')
        .eq('id', text!.id)
        .eq('channel_tag', 'sch');
      return (await there.throwOnError()).data;
    },
  ],
];

test.each(cases)(
  'whoever %s hears of no failure when the answer got lost, and it happens once',
  async (_, who, act) => {
    await signIn(`${who}@sentrova.test`);
    expect(await act()).toHaveLength(1);
  },
);

test('whoever reports while the database restarts reads no words of the service, or is not told at all', async () => {
  await signIn('maya@sentrova.test');
  const id = await addShift();
  const body = { code: 'PGRST002', message: 'Could not query the database for the schema cache. Retrying.' };
  const restart = (times: number) =>
    backend.fault({ kind: 'fail', path: '/rest/v1/shifts', method: 'PATCH', times, body });
  const report = () => submitShiftWrapUp(id, { notes: 'Calm', releasedBy: 'Sofia' });
  await restart(2);
  expect(await report()).toMatchObject({ success: true });
  await restart(3);
  expect(await report()).toMatchObject({ error: expect.stringMatching(/^Can't reach the server/) });
});
