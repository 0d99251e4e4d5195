/** @jest-environment ./src/testing/withBackend.ts */
import { waitFor } from '@testing-library/react-native';

import { backend, signIn } from '@/testing/backend';
import { loseAnswer } from '@/testing/lostAnswer';
import { MAYA, SOFIA } from '@/testing/people';

import { checkInToShift, undoCheckIn } from '../shifts/actions';
import { updateAdminTimesheet } from './adminTimesheets';
import { enterOffTime } from './offTime';
import { editTimesheetTimes, resubmitTimesheet, updateShiftNotes, withdrawOwnTimesheet } from './own';
import { fetchTimesheetById, fetchTimesheetHistory } from './queries';
import {
  approveAllForProvider,
  approveTimesheet,
  createTimesheetForUser,
  editTimesheetByReviewer,
  reinstateTimesheet,
  rejectAll,
  rejectEntry,
  rejectionNotices,
  rejectTimesheet,
  type NewTimesheet,
} from './review';

const service = backend.serviceClient();
const now = Date.now();
const ago = (hours: number) => new Date(now - hours * 3_600_000).toISOString();

let maya: string;
beforeAll(async () => {
  maya = await signIn('maya@sentrova.test');
});
beforeEach(async () => {
  await service.from('timesheets').delete().not('id', 'is', null).throwOnError();
});

/** Two hours of Maya's that wait for review. */
async function addHours(fields: object = {}): Promise<string> {
  const { data } = await service
    .from('timesheets')
    .insert({
      type: 'shift',
      task: 'Shift',
      status: 'Pending',
      contractor: maya,
      time_start: ago(5),
      time_end: ago(3),
      timesheet_date: ago(5),
      ...fields,
    })
    .select('id')
    .single()
    .throwOnError();
  return data!.id as string;
}

async function statusOf(id: string) {
  const { data } = await service.from('timesheets').select().eq('id', id).single().throwOnError();
  return data.status as string;
}

const everyDecision: [string, (id: string) => Promise<unknown>][] = [
  ['approve', approveTimesheet],
  ['reject', (id) => rejectTimesheet(id, 'No')],
  ['reinstate', reinstateTimesheet],
  ['correct', (timesheetId) => editTimesheetByReviewer({ timesheetId, changes: { notes: 'x' } })],
];

test.each(everyDecision)(
  'nobody may %s their own hours, nor without the right to review',
  async (_, decide) => {
    const underLegacyId = await addHours({ contractor: SOFIA });
    const mayas = await addHours();
    const sofia = await signIn('sofia@sentrova.test');
    const underAccount = await addHours({ contractor: sofia });
    await expect(decide(underAccount)).rejects.toThrow("can't review your own hours");
    await expect(decide(underLegacyId)).rejects.toThrow("can't review your own hours");
    for (const email of ['maya@sentrova.test', 'owen@sentrova.test', 'vera@sentrova.test']) {
      await signIn(email);
      await expect(decide(mayas)).rejects.toThrow('only reviewers');
    }
    for (const id of [underAccount, underLegacyId, mayas]) expect(await statusOf(id)).toBe('Pending');
  },
);

test.each<[string, (id: string) => Promise<unknown>]>([
  ['withdraw', withdrawOwnTimesheet],
  ['resubmit', (id) => resubmitTimesheet(id, '')],
  ['retime', (id) => editTimesheetTimes(id, new Date(ago(4)), new Date(ago(3)))],
  ['annotate', (id) => updateShiftNotes(id, 'x')],
  ['annotate by the table', (id) => updateAdminTimesheet(id, { notes: 'x' })],
  ['end', (id) => enterOffTime(id, new Date(), '')],
])('nobody can %s what is somebody else’s, not even a reviewer', async (_, act) => {
  const id = await addHours({ type: 'admin', status: 'Rejected' });
  for (const email of ['owen@sentrova.test', 'sofia@sentrova.test']) {
    await signIn(email);
    await expect(act(id)).rejects.toThrow();
  }
  const { data } = await service.from('timesheets').select().eq('id', id).single();
  expect(data).toMatchObject({ status: 'Rejected', notes: null });
});

test('a week is approved but for what the server refuses, which is named', async () => {
  const good = await Promise.all([addHours(), addHours({ status: 'Submitted' })]);
  const endless = await addHours({ time_end: null });
  await signIn('sofia@sentrova.test');
  expect(await approveAllForProvider([good[0]!, endless, good[1]!])).toEqual([
    { entryId: endless, message: expect.stringContaining('no end time') },
  ]);
  expect(await Promise.all([...good, endless].map(statusOf))).toEqual(['Approved', 'Approved', 'Pending']);
  // Approved entries can be approved again, as after a lost answer.
  expect(await approveAllForProvider(good)).toEqual([]);
  expect(await rejectAll([{ id: good[0]! }, { id: endless }])).toMatchObject([{ entryId: good[0] }]);
  expect(await approveAllForProvider([])).toEqual([]);
});

test('hours that were corrected since the reviewer saw them aren’t approved with the others', async () => {
  const [corrected, begunLater, same] = await Promise.all([addHours(), addHours(), addHours()]);
  await signIn('sofia@sentrova.test');
  const seen = await Promise.all(
    [corrected, begunLater, same].map(async (id) => (await fetchTimesheetById(id!))!),
  );
  const change = (id: string, fields: object) =>
    service.from('timesheets').update(fields).eq('id', id).throwOnError();
  await change(corrected!, { time_end: ago(3.5) });
  await change(begunLater!, { time_start: ago(4.5) });
  const refused = [corrected, begunLater].map((entryId) => ({
    entryId,
    message: expect.stringContaining('have since been corrected'),
  }));
  expect(
    await approveAllForProvider(
      seen.map(({ id }) => id),
      seen,
    ),
  ).toEqual(refused);
  expect(await Promise.all(seen.map(({ id }) => statusOf(id)))).toEqual(['Pending', 'Pending', 'Approved']);
  await approveTimesheet(corrected!, (await fetchTimesheetById(corrected!))!);
  expect(await statusOf(corrected!)).toBe('Approved');
});

test('hours without an end can be reinstated though other work followed', async () => {
  const id = await addHours({ time_end: null });
  await addHours({ time_start: ago(2), time_end: ago(1) });
  await signIn('sofia@sentrova.test');
  await rejectTimesheet(id, 'When did you finish?');
  expect(await reinstateTimesheet(id)).toBe('Pending');
});

test('a rejection goes back and forth, and the history tells how', async () => {
  const id = await addHours({ status: 'Ready to Submit', notes: '[Late check-in: traffic]' });
  await signIn('sofia@sentrova.test');
  await rejectTimesheet(id, 'The end [is] wrong');
  expect(await reinstateTimesheet(id)).toBe('Ready to Submit');
  await rejectTimesheet(id, 'Still wrong');

  await signIn('maya@sentrova.test');
  await updateShiftNotes(id, 'Gate 4');
  const { notes } = (await fetchTimesheetById(id))!;
  await updateShiftNotes(id, `${notes!.replace('Still', 'Not')} 12 patients [Late check-in: nobody’s fault`);
  await editTimesheetTimes(id, new Date(ago(5)), new Date(ago(4)));
  await resubmitTimesheet(id, 'Fixed');
  expect(await fetchTimesheetById(id)).toMatchObject({
    status: 'Submitted',
    durationSeconds: 3600,
    editedByUser: true,
    notes: [
      // Maya can't change the system's notes: the square brackets in her own text become round ones.
      'Gate 4',
      '[Late check-in: traffic]',
      '[Rejected: The end (is) wrong]',
      '(Rejected: Not wrong) 12 patients (Late check-in: nobody’s fault',
      '[Rejected: Still wrong]',
      '[Resubmitted: Fixed]',
    ].join('\n'),
  });

  const history = await fetchTimesheetHistory(id);
  expect(history.filter(({ field }) => field === 'status')).toMatchObject([
    { oldValue: 'Rejected', newValue: 'Submitted', reason: 'Fixed', changedByRole: 'contractor' },
    { newValue: 'Rejected', reason: 'Still wrong', changedByRole: 'reviewer', changedByName: 'Sofia Marsh' },
    { newValue: 'Ready to Submit', reason: null },
    { newValue: 'Rejected', reason: 'The end [is] wrong' },
  ]);
  expect(history.filter(({ field }) => field === 'notes')).toMatchObject([
    {
      oldValue: 'Gate 4',
      newValue: 'Gate 4\n(Rejected: Not wrong) 12 patients (Late check-in: nobody’s fault',
    },
    { oldValue: null, newValue: 'Gate 4', changedByName: 'Maya Torres' },
  ]);
  await signIn('owen@sentrova.test');
  expect(await fetchTimesheetHistory(id)).toEqual([]);
});

test('only the very same words are a repetition: no others are dropped as if they had arrived', async () => {
  const id = await addHours();
  const decided = 'not waiting for review. Its status is "Rejected"';
  for (const answer of ['Fixed', 'Fixed again']) {
    await signIn('sofia@sentrova.test');
    await rejectTimesheet(id, 'Incorrect duration');
    await expect(rejectTimesheet(id, 'Duplicate entry')).rejects.toThrow(decided);
    await signIn('maya@sentrova.test');
    await updateShiftNotes(id, 'Gate 4');
    await signIn('sofia@sentrova.test');
    await rejectTimesheet(id, 'Incorrect duration');

    await signIn('maya@sentrova.test');
    await resubmitTimesheet(id, answer);
    await resubmitTimesheet(id, answer);
    await expect(resubmitTimesheet(id, 'Grace was there')).rejects.toThrow('Only a rejected timesheet');
  }
  expect((await fetchTimesheetById(id))!.notes!.split('\n')).toEqual([
    'Gate 4',
    '[Rejected: Incorrect duration]',
    '[Resubmitted: Fixed]',
    '[Rejected: Incorrect duration]',
    '[Resubmitted: Fixed again]',
  ]);
});

test('a correction changes only what it names, and tells the provider', async () => {
  const notes = 'Gate 4\n[Check-out: The rain]';
  const id = await addHours({ notes });
  await signIn('sofia@sentrova.test');
  const edit = { timesheetId: id, changes: { timeEnd: ago(4) }, reason: 'The gate closed' };
  expect(await editTimesheetByReviewer(edit)).toEqual({ ok: true, changed: ['time_end'], noop: false });
  expect(await editTimesheetByReviewer(edit)).toEqual({ ok: true, changed: [], noop: true });
  expect(await fetchTimesheetById(id)).toMatchObject({ durationSeconds: 3600, notes });
  expect(await fetchTimesheetHistory(id)).toMatchObject([{ field: 'time_end', reason: 'The gate closed' }]);
  const { data: notices } = await service.from('app_notifications').select().eq('data->>entryId', id);
  expect(notices).toMatchObject([{ user_id: maya, title: 'Timesheet Updated' }]);

  for (const [changes, refusal] of [
    [{ timeEnd: ago(6) }, 'after start'],
    [{ timeEnd: ago(-2) }, 'in the future'],
  ] as const) {
    await expect(editTimesheetByReviewer({ timesheetId: id, changes })).rejects.toThrow(refusal);
  }
  // The history also shows a note of the system that was removed.
  await editTimesheetByReviewer({ timesheetId: id, changes: { notes: 'Gate 4' } });
  expect((await fetchTimesheetHistory(id))[0]).toMatchObject({ oldValue: notes, newValue: 'Gate 4' });
  await approveTimesheet(id);
  await expect(editTimesheetByReviewer(edit)).resolves.toMatchObject({ noop: true });
});

test('a decision whose answer got lost is made once, and nobody is told that it failed', async () => {
  await signIn('sofia@sentrova.test');
  // Corrections are left out: their form sends again by itself.
  for (const [name, decide] of everyDecision.filter(([name]) => name !== 'correct')) {
    const id = await addHours(
      name === 'reinstate' ? { status: 'Rejected', time_end: ago(4.9) } : { time_start: ago(4.9) },
    );
    loseAnswer('timesheet');
    await decide(id);
    expect((await fetchTimesheetHistory(id)).length).toBeLessThanOrEqual(1);
  }
});

test('whoever is rejected hears of it also when the reviewer’s signal goes right after it', async () => {
  const id = await addHours();
  const leave = rejectionNotices.follow(await signIn('sofia@sentrova.test'));
  await backend.fault({ kind: 'fail', path: 'send_app_notification', times: null });
  await rejectEntry({ id, contractor: MAYA }, 'Duplicate entry');
  await waitFor(() => expect(rejectionNotices.late.current()[id]).toBe(true));
  leave();
  await backend.liftFaults();
  // The app is opened again.
  const leaveAgain = rejectionNotices.follow(await signIn('sofia@sentrova.test'));
  await waitFor(async () => {
    const { data } = await service.from('app_notifications').select('user_id, body').eq('data->>entryId', id);
    expect(data).toEqual([{ user_id: maya, body: 'Reason: Duplicate entry' }]);
  });
  await waitFor(() => expect(rejectionNotices.findUnsent()).toEqual([]));
  leaveAgain();
});

test('what has ended isn’t begun again by taking its end away', async () => {
  const id = await addHours({ type: 'admin', status: 'Submitted' });
  await signIn('sofia@sentrova.test');
  const clearing = editTimesheetByReviewer({ timesheetId: id, changes: { timeEnd: null } });
  await expect(clearing).rejects.toThrow('Reject it instead');
});

test('whoever checked in only when they left has worked from when they began', async () => {
  const times = { shift_start_date: ago(5), shift_end_date: ago(1), clock_in: ago(0.5) };
  const { data: shift } = await service
    .from('shifts')
    .insert({ bubble_id: 'late', provider: MAYA, status: 'In Progress', ...times })
    .select()
    .single()
    .throwOnError();
  const worked = { type: 'shift', status: 'In Progress', source_shift: shift.id, check_in_lat: 40.5 };
  const came = { time_start: ago(0.5), actual_time_start: ago(0.5) };
  const timesheetId = await addHours({ ...worked, ...came, time_end: null });
  await signIn('sofia@sentrova.test');
  await editTimesheetByReviewer({ timesheetId, changes: { timeStart: ago(5) } });
  await editTimesheetByReviewer({ timesheetId, changes: { timeEnd: ago(1) } });
  const { data: clock } = await service.from('shifts').select().eq('id', shift.id).single().throwOnError();
  expect([clock.clock_in, clock.clock_out].map(Date.parse)).toEqual([ago(5), ago(1)].map(Date.parse));
});

test('a shift whose hours a reviewer entered isn’t worked again', async () => {
  const { data: shift } = await service
    .from('shifts')
    .insert({
      bubble_id: 'entered',
      provider: MAYA,
      status: 'Assigned',
      shift_start_date: ago(1),
      shift_end_date: ago(-3),
    })
    .select()
    .single()
    .throwOnError();
  const { data: person } = await service.from('users').select().eq('bubble_user_id', MAYA).single();
  const input: NewTimesheet = {
    contractorUserId: person.id,
    type: 'shift',
    task: 'Shift',
    category: null,
    timeStart: ago(1),
    timeEnd: null,
    notes: null,
    linkedEvent: null,
    sourceShift: shift.id,
    setInProgress: true,
  };
  const readShift = async () =>
    (await service.from('shifts').select().eq('id', shift.id).single().throwOnError()).data;
  const nobody = { authUserId: null, bubbleUserId: null };
  const fix = { latitude: 40, longitude: -74 };

  await signIn('sofia@sentrova.test');
  const running = await createTimesheetForUser(input, nobody);
  expect(await readShift()).toMatchObject({ status: 'In Progress', clock_out: null });
  await signIn('maya@sentrova.test');
  expect(await checkInToShift('entered', fix)).toMatchObject({ success: true, timesheetId: running });

  await undoCheckIn('entered');
  await signIn('sofia@sentrova.test');
  await createTimesheetForUser({ ...input, timeEnd: ago(0.5), setInProgress: false }, nobody);
  expect(await readShift()).toMatchObject({ status: 'Completed' });
  await signIn('maya@sentrova.test');
  expect(await checkInToShift('entered', fix)).toMatchObject({ errorCode: 'already_checked_out' });
  const { data: hours } = await service.from('timesheets').select().neq('status', 'Discarded');
  expect(hours).toHaveLength(1);
});

test('a reviewer enters hours for others, once however often it is sent', async () => {
  const { data: person } = await service.from('users').select().eq('bubble_user_id', MAYA).single();
  const input: NewTimesheet = {
    contractorUserId: person.id,
    type: 'admin',
    task: 'Load In',
    category: 'Load In',
    timeStart: ago(3),
    timeEnd: null,
    notes: null,
    linkedEvent: null,
    sourceShift: null,
    setInProgress: true,
  };
  const nobody = { authUserId: null, bubbleUserId: null };
  await signIn('maya@sentrova.test');
  await expect(createTimesheetForUser(input, nobody)).rejects.toThrow('only reviewers');
  await signIn('sofia@sentrova.test');
  const id = await createTimesheetForUser(input, nobody);
  expect(await createTimesheetForUser(input, nobody)).toBe(id);
  await expect(createTimesheetForUser({ ...input, notes: 'Two trucks' }, nobody)).rejects.toThrow(
    'have already been entered',
  );
  expect(await fetchTimesheetById(id)).toMatchObject({
    status: 'In Progress',
    contractor: maya,
    flags: ['admin_override'],
    provider: { name: 'Maya Torres' },
  });
  await expect(createTimesheetForUser({ ...input, timeStart: ago(2) }, nobody)).rejects.toThrow(
    'overlaps another timesheet: Load In',
  );
  await expect(createTimesheetForUser({ ...input, setInProgress: false }, nobody)).rejects.toThrow(
    'end time',
  );
});
