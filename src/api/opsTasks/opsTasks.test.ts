/** @jest-environment ./src/testing/withBackend.ts */
import { backend, signIn } from '@/testing/backend';

import { getDataClient } from '@/services/supabaseData';

import { listRecords } from '../fleet';

import { triggerOpsTaskNotification } from './notices';

import {
  claimTask,
  createOpsTask,
  fetchEventTasks,
  fetchTaskHistory,
  moveTask,
  updateTaskStatus,
} from './tasks';
import { formatDeadline, viewTasks } from './view';
import { areDetailsComplete, getTaskDetailSummary, titleFor } from './vocabulary';

const DARIO = 'dario@sentrova.test';
const MARCUS = 'marcus@sentrova.test';
let eventId: string;

/**
 * Posts as whoever is signed in. The fields in more are spread last and so override the defaults,
 * and the fresh id keeps two posts from counting as one task.
 */
async function post(title: string, more: object = {}) {
  const task = { event_id: eventId, task_type: 'restock', details: { location: 'Tent A' }, deadline: null };
  return createOpsTask({ ...task, title, assigned_to: null, notes: null, ...more }, crypto.randomUUID());
}

// Borrows an existing event and empties its queue, so that tests which compare the whole queue
// don't see tasks from an earlier one.
beforeEach(async () => {
  const service = backend.serviceClient();
  const { data } = await service.from('events').select('bubble_id').limit(1).single().throwOnError();
  eventId = data.bubble_id;
  await service.from('ops_tasks').delete().eq('event_id', eventId).throwOnError();
});

test('who claims second is told who has the task, and a reopened one is free again', async () => {
  const dario = await signIn(DARIO);
  const task = await post('Ice');
  await claimTask(task.id, dario);
  // Dario claims the task again, as after a lost answer.
  expect(await claimTask(task.id, dario)).toMatchObject({ status: 'claimed', assignee_name: 'Dario Petrov' });

  // Signing in also switches the user for whom the calls below are made; Dario's id stays at hand
  // for comparisons.
  const marcus = await signIn(MARCUS);
  const rename = (full_name: string) =>
    backend.serviceClient().from('users').update({ full_name }).eq('auth_user_id', dario).throwOnError();
  // The new name has to appear in the refusal, which shows that it is looked up at that moment
  // rather than kept from the time of the claim.
  await rename('Dario Vance');
  await expect(claimTask(task.id, marcus)).rejects.toThrow('Dario Vance already has this task.');
  await rename('Dario Petrov');
  // Marcus moves a task that Dario holds: the holder stays Dario, while the next line records
  // Marcus as the one who completed it.
  expect(await updateTaskStatus(task.id, 'in_progress')).toMatchObject({ assigned_to: dario });
  expect(await updateTaskStatus(task.id, 'completed')).toMatchObject({ completed_by: marcus });
  await expect(claimTask(task.id, marcus)).rejects.toThrow('no longer open');
  expect(await updateTaskStatus(task.id, 'open')).toMatchObject({
    assigned_to: null,
    assignee_name: null,
    claimed_at: null,
    completed_at: null,
    completed_by: null,
  });
  // Five entries: created, claimed, in progress, completed, open. Dario's repeated claim and the
  // refused ones leave no trace, and the three status changes are by Marcus.
  const history = await fetchTaskHistory(task.id);
  expect(history.map(({ action, actor_id }) => [action, actor_id === dario])).toEqual([
    ['created', true],
    ['claimed', true],
    ['status_change', false],
    ['status_change', false],
    ['status_change', false],
  ]);
});

test('whoever has done a task hears that it is to be done again', async () => {
  const dario = await signIn(DARIO);
  const task = await post('Ice');
  await claimTask(task.id, dario);
  await updateTaskStatus(task.id, 'completed');
  const marcus = await signIn(MARCUS);
  // Without a creator, Dario can be reached through the history alone. Otherwise he would be told
  // as the creator, and the test would pass without that lookup.
  await backend.serviceClient().from('ops_tasks').update({ created_by: null }).eq('id', task.id);
  const open = await updateTaskStatus(task.id, 'open');
  const news = { action: 'status_change', actorName: 'Marcus', actorId: marcus, eventName: '' } as const;
  await triggerOpsTaskNotification({ task: open, ...news });
  // The query filters by title and not by recipient, so it has to run as Dario.
  await signIn(DARIO);
  const { data } = await getDataClient()
    .from('app_notifications')
    .select('title, body')
    .eq('title', 'Task Updated: Ice');
  // The news calls the actor Marcus, yet the stored body carries his full name.
  expect(data).toEqual([{ title: 'Task Updated: Ice', body: 'Marcus Hale changed status to open' }]);
});

test('who has not seen yet what another did takes nothing back', async () => {
  const dario = await signIn(DARIO);
  const task = await post('Ice');
  await claimTask(task.id, dario);
  await updateTaskStatus(task.id, 'completed');

  const marcus = await signIn(MARCUS);
  // Marcus acts as if his screen still showed the task unfinished. Both changes are refused once
  // it is completed, whereas reopening it is allowed.
  for (const late of ['in_progress', 'cancelled'] as const) {
    await expect(updateTaskStatus(task.id, late)).rejects.toThrow('no longer open');
  }
  await updateTaskStatus(task.id, 'open');
  await claimTask(task.id, marcus);
  await signIn(DARIO);
  // Dario's late reopening would take the task away from Marcus, who has claimed it since.
  await expect(updateTaskStatus(task.id, 'open')).rejects.toThrow('Marcus Hale already has this task.');
});

test('what somebody holds is free again when they leave', async () => {
  const sofia = await signIn('sofia@sentrova.test');
  const dario = await signIn(DARIO);
  const service = backend.serviceClient();
  const setDisabled = (disabled: boolean) =>
    service.from('users').update({ disabled }).eq('auth_user_id', sofia).throwOnError();
  // Completed before Sofia is disabled, to show that finished work keeps her name while the
  // unfinished task is freed.
  const done = await post('Water', { assigned_to: sofia });
  await updateTaskStatus(done.id, 'completed');
  await post('Ice', { assigned_to: sofia });
  await setDisabled(true);
  expect(await fetchEventTasks(eventId)).toMatchObject([
    { title: 'Ice', status: 'open', assigned_to: null, assignee_name: null, claimed_at: null },
    { title: 'Water', status: 'completed', assigned_to: sofia },
  ]);

  // Enabled again first, so that it is the deletion of the account, not the earlier disabling,
  // that frees the next task.
  await setDisabled(false);
  const held = await post('Cots', { assigned_to: sofia });
  await service.auth.admin.deleteUser(sofia);
  expect(await claimTask(held.id, dario)).toMatchObject({ status: 'claimed', assigned_to: dario });
});

test('a task goes only to somebody who can open the queue', async () => {
  await signIn(DARIO);
  const { data: uma } = await backend
    .serviceClient()
    .from('chat_users')
    .select('id')
    .eq('email', 'uma@sentrova.test')
    .single()
    .throwOnError();
  await expect(post('Ice', { assigned_to: uma.id })).rejects.toMatchObject({
    message: expect.stringContaining('without access to the queue'),
  });
});

test('what is moved among some of the tasks leaves the order of the others alone', async () => {
  await signIn(DARIO);
  const tasks = new Map<string, string>();
  // Posted in reverse, because a newer task is listed above an older one: a comes last and ends up
  // on top.
  for (const title of ['e', 'd', 'c', 'b', 'a']) tasks.set(title, (await post(title)).id);
  const order = async () => (await fetchEventTasks(eventId)).map(({ title }) => title).join('');
  const id = (title: string) => tasks.get(title)!;
  expect(await order()).toBe('abcde');

  await moveTask(id('e'), { before: id('b') });
  expect(await order()).toBe('aebcd');
  await moveTask(id('a'), { after: id('d') });
  expect(await order()).toBe('ebcda');
  // After some ten moves to the same place, no number is left between the priorities of two tasks.
  for (let turn = 0; turn < 12; turn++) await moveTask(id(turn % 2 ? 'c' : 'd'), { after: id('b') });
  // Each pair of turns undoes itself: putting d behind b gives ebdca, then putting c behind b
  // gives ebcda again. Twelve turns therefore end in the order they began with.
  expect(await order()).toBe('ebcda');
  await expect(moveTask(id('a'), { after: id('a') })).rejects.toThrow();
});

test('a view filters and sorts; titles and summaries follow the type', () => {
  // Holds just the fields that the view needs here; the cast to never lets such a partial task
  // pass the type check.
  const task = (title: string, status: string, deadline: string | null = null) =>
    ({ title, status, deadline, task_type: 'restock', created_by: 'x', assigned_to: null }) as never;
  const all = [
    task('a', 'claimed', '2026-07-04T20:00Z'),
    task('b', 'completed'),
    task('c', 'open', '2026-07-04T18:00Z'),
  ];
  const titles = (view: object) =>
    viewTasks(all, { statusFilter: 'all', typeFilter: 'all', sortMode: 'priority', ...view }, 'me')
      .map(({ title }) => title)
      .join('');
  // The open filter covers a claimed task too, so just the completed b drops out.
  expect(titles({ statusFilter: 'open' })).toBe('ac');
  expect(titles({ statusFilter: 'done' })).toBe('b');
  // The user "me" neither holds nor created any of the three.
  expect(titles({ statusFilter: 'mine' })).toBe('');
  // c is due at 18:00 and a at 20:00; b has no deadline and goes last.
  expect(titles({ sortMode: 'deadline' })).toBe('cab');
  // The same letters for another reason: open comes before claimed, and claimed before completed.
  expect(titles({ sortMode: 'status' })).toBe('cab');

  // One end of the trip isn't enough for a specific title, so the name of the type is used.
  expect(titleFor('staff_shuttle', { origin: 'Gate 3' })).toBe('Staff Shuttle');
  expect(titleFor('staff_shuttle', { origin: 'Gate 3', destination: 'Dock' })).toBe('Shuttle: Gate 3 → Dock');
  expect(titleFor('other', { description: 'x'.repeat(100) })).toBe('x'.repeat(40));
  expect(areDetailsComplete('staff_shuttle', { origin: 'Gate 3' })).toBe(false);
  expect(getTaskDetailSummary({ task_type: 'restock', details: { location: 'Tent A' } })).toBe('Tent A — ');
});

// The clock stands at 20:00Z, which is 16:00 in New York. A deadline 31 minutes away isn't urgent,
// but one exactly 30 minutes away is. One that passed a minute ago is both urgent and overdue, and
// one on another day shows its date.
test.each([
  ['2026-07-04T20:31:00Z', 'Due 16:31', false, false],
  ['2026-07-04T20:30:00Z', 'Due 16:30', true, false],
  ['2026-07-04T19:59:00Z', 'Overdue (15:59)', true, true],
  ['2026-07-05T20:30:00Z', 'Due Jul 5, 16:30', false, false],
])('a deadline at %s reads "%s"', (deadline, text, urgent, overdue) => {
  // The time and the zone are passed in, so the result doesn't depend on the machine that runs the
  // test.
  const shown = formatDeadline(deadline, Date.parse('2026-07-04T20:00:00Z'), 'America/New_York');
  expect(shown).toEqual({ text, urgent, overdue });
});

test('a long festival’s queue and a truck’s many papers are read whole', async () => {
  const dario = await signIn(DARIO);
  const service = backend.serviceClient();
  // One more than the thousand rows that Supabase returns to a request by default, so a single
  // request would miss one.
  const many = Array.from({ length: 1001 }, (_, index) => index);
  const task = { event_id: eventId, task_type: 'restock', created_by: dario };
  await service
    .from('ops_tasks')
    .insert(many.map((index) => ({ ...task, title: `Ice ${index}` })))
    .throwOnError();
  // Counting distinct ids also catches a row that is read twice while another is skipped at the
  // border between two pages, which the plain length would hide.
  expect(new Set((await fetchEventTasks(eventId)).map(({ id }) => id)).size).toBe(many.length);

  const vehicle = { name: 'Truck 9' };
  const { data: truck } = await service
    .from('fleet_vehicles')
    .insert(vehicle)
    .select('id')
    .single()
    .throwOnError();
  const paper = { vehicle_id: truck.id, category: 'repair' };
  await service
    .from('vehicle_maintenance_records')
    .insert(many.map((index) => ({ ...paper, title: `Bill ${index}`, document_path: `${index}.jpg` })))
    .throwOnError();
  // The papers are read by a different function, so its paging needs a check of its own.
  expect(new Set((await listRecords(truck.id)).map(({ id }) => id)).size).toBe(many.length);
});
