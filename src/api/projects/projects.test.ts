/** @jest-environment ./src/testing/withBackend.ts */
import * as config from '@/services/config';
import { queries } from '@/services/data/reads';
import { getDataClient } from '@/services/supabaseData';
import { sendAgainIfLost } from '@/services/unsent/lostAnswer';
import { backend, signIn } from '@/testing/backend';
import { loseAnswer } from '@/testing/lostAnswer';

import {
  claimHvivAppointment,
  hvivAppointment,
  hvivAppointments,
  saveHvivNotes,
  updateHvivStatus,
} from './appointments';
import {
  addProjectNote,
  fetchProjectDetail,
  projectHub,
  projectNotes,
  updateProject,
  type ProjectCounts,
} from './projects';
import { createRequest, type NewRequestInput } from './request';

/**
 * The input leaves most optional texts empty and has a name with an apostrophe and a period, an
 * attendance in words and a foreign phone number. Its first day ends after midnight, and its
 * second has no services. The first test checks what becomes of several of these.
 */
const request: NewRequestInput = {
  projectName: "St. Mary's Night Fair",
  company: '',
  stateCode: 'NY',
  venueName: '',
  venueAddress: '1 Chapel Lane',
  projectType: 'Festival',
  expectedAttendance: 'some 500',
  requesterName: 'Sofia Marsh',
  onSiteContactName: '',
  onSiteContactPhone: '',
  billingName: '',
  billingPhone: '+44 20 7946 0018',
  billingEmail: '',
  billingAddress: '',
  notes: '',
  dates: [
    {
      date: '2027-05-01',
      startTime: '19:00',
      endTime: '03:00',
      services: [{ serviceName: 'EMT', quantity: 2 }],
    },
    { date: '2027-05-02', startTime: '07:00', endTime: '19:00', services: [] },
  ],
};

/**
 * Loads the first page of the hub as the signed-in user. The rows are of two kinds, one with the
 * counts and others with a project each, so they are told apart by the property that they have.
 */
async function hub(search = '', status?: string) {
  const { rows, next } = await projectHub(search, status).loadPage(null);
  return {
    next,
    counts: rows.flatMap((row) => ('counts' in row ? [row.counts] : []))[0]!,
    names: rows.flatMap((row) => ('project' in row ? [row.project.projectName] : [])),
  };
}

test('a request is filed once with all its days, and the office finds and works on it', async () => {
  await signIn('sofia@sentrova.test');
  // The counts are compared with those from before the filing, so the test doesn't depend on how
  // many projects there already are.
  const before = await hub();
  const id = crypto.randomUUID();
  await createRequest(request, id, null);
  // The request is sent again, as after a lost answer. Only now the legacy back end has given it a number.
  const file = (p_project_number: number) =>
    getDataClient().rpc('file_project_request', { p_id: id, p_request: request, p_project_number });
  // Both repeats must succeed and return the same id. The number 1043 belongs to another project,
  // as the searches below show, so the request must not end up with it. It gets 9001 from the
  // second repeat.
  expect(await file(1043)).toMatchObject({ data: id });
  expect(await file(9001)).toMatchObject({ data: id });

  // Three filings under one id add one project, and the other counts stay as they were.
  expect((await hub()).counts).toEqual({
    ...before.counts,
    all: before.counts.all + 1,
    new: before.counts.new + 1,
  });
  // The apostrophe and the period must be searched for as plain text.
  expect((await hub("St. Mary's")).names).toEqual([request.projectName]);
  expect((await hub('nothing of this name')).names).toEqual([]);
  // A project is found by its bare number, with a hash sign, or with its state in front, whatever
  // the case of the letters.
  for (const number of ['1043', '#1043', 'ny-1043']) {
    expect((await hub(number)).names).toEqual(['Lantern Park Jazz Nights']);
  }
  // With a state in front, the state must match too. The right number behind the wrong state finds
  // nothing.
  expect((await hub('IL-1043')).names).toEqual([]);
  const confirmed = await hub('', 'Confirmed');
  expect(confirmed.names).toContain('Lantern Park Jazz Nights');
  // The count must agree with the list. This compares with one page only, so it holds while all
  // confirmed projects fit on the first page.
  expect(confirmed.names).toHaveLength(confirmed.counts.confirmed);

  const project = await fetchProjectDetail(id);
  // With no venue name, the address takes its place, and with no contact on site, the requester
  // becomes the contact. The start and end are the first and last of the days.
  expect(project).toMatchObject({
    projectNumber: 9001,
    venueName: '1 Chapel Lane',
    guestCount: 'some 500',
    contactName: 'Sofia Marsh',
    billingPhone: '+44 20 7946 0018',
    startDate: '2027-05-01',
    endDate: '2027-05-02',
  });
  // A day without services must survive the filing and not be dropped.
  expect(project!.dates.map(({ services }) => services.length)).toEqual([1, 0]);

  await updateProject(id, { project_status: 'Confirmed' });
  const noteId = crypto.randomUUID();
  await addProjectNote(id, 'Called them', noteId);
  // The same note id is sent twice, as after a lost answer. The list below must hold the note
  // once.
  await addProjectNote(id, 'Called them', noteId);
  const notes = await projectNotes(id).load();
  // The notes come newest first. Those about the status and the creation were written by the
  // server, not by this test.
  expect(notes.map(({ authorName, noteText }) => [authorName, noteText])).toEqual([
    ['Sofia Marsh', 'Called them'],
    ['System', 'Project status changed to "Confirmed"'],
    ['System', 'Project created from Sentrova'],
  ]);

  // Two people at the office change the status at once, and another version of the app writes the server's note itself.
  await updateProject(id, { project_status: 'Covered', payment_status: 'Paid' });
  // This update follows the one above, so its note must be on top. The insert after it repeats a
  // note that the server has already written, and the list must still show "Covered" only once.
  await updateProject(id, { project_status: 'New' });
  await getDataClient()
    .from('project_notes')
    .insert({ project_id: id, note_text: 'Project status changed to "Covered"', note_type: 'status_change' })
    .throwOnError();
  const after = await projectNotes(id).load();
  expect(after.map(({ noteText }) => noteText).slice(0, 4)).toEqual([
    'Project status changed to "New"',
    'Payment status changed to "Paid"',
    'Project status changed to "Covered"',
    'Called them',
  ]);
  // Two of these notes come from a single update, of the project status and the payment status.
  // They need different times all the same, or their order in the list would be left to chance.
  expect(new Set(after.map(({ createdAt }) => createdAt)).size).toBe(after.length);
});

test('without a legacy service, a request has its number even if the answer with it got lost', async () => {
  await signIn('sofia@sentrova.test');
  // Replaces the setting for this test only. It must be restored afterwards, or later tests in
  // this file would run without the legacy service too.
  const legacy = jest.replaceProperty(config, 'HAS_LEGACY_SERVICE', false);
  const id = crypto.randomUUID();
  loseAnswer('next_project_number');
  // The whole of createRequest runs again after the lost answer, with the same id, so that the
  // second try files the same request and not another one.
  await sendAgainIfLost(() => createRequest(request, id, null));
  legacy.restore();
  expect((await fetchProjectDetail(id))!.projectNumber).toEqual(expect.any(Number));
});

test('a status that somebody sets changes one line of the hub and the counts, without a load', async () => {
  await signIn('sofia@sentrova.test');
  const read = projectHub('');
  const before = await read.loadPage(null);
  // Puts the page into the cache in the shape of a paged query, because read.take works on what is
  // cached and is meant to manage without a load.
  queries.setQueryData(read.name, { pages: [before], pageParams: [null] });
  const { data: row } = await getDataClient()
    .from('projects')
    .select('*')
    .eq('project_number', 1047)
    .single()
    .throwOnError();
  // The old row is empty, so the event doesn't tell the previous status. It has to come from the
  // cached line of the project, or the count of new projects couldn't go down.
  const change = {
    table: 'projects',
    event: 'UPDATE',
    row: { ...row, project_status: 'Covered' },
    old: {},
  } as const;
  // True means that the change has been worked into the cache and nothing needs loading. The check
  // at the end of this test expects false, where a load is needed.
  expect(read.take!(change)).toBe(true);

  const { counts } = before.rows[0] as { counts: ProjectCounts };
  const after = queries.getQueryData<{ pages: (typeof before)[] }>(read.name)!.pages[0]!.rows;
  // The project was new, so one moves from new to covered and the total stays the same.
  expect(after[0]).toEqual({ counts: { ...counts, new: counts.new - 1, covered: counts.covered + 1 } });
  // Lines are compared by identity. Those that the change doesn't concern must remain the very
  // same objects, so exactly one line may differ. The first row is left out because it holds the
  // counts.
  const changed = after.filter((line, index) => index > 0 && line !== before.rows[index]);
  expect(changed).toEqual([
    { project: expect.objectContaining({ projectStatus: 'Covered', startDate: expect.any(String) }) },
  ]);
  // A list of only one status must be loaded again when a project's status changes.
  const ofNew = projectHub('', 'New');
  queries.setQueryData(ofNew.name, { pages: [before], pageParams: [null] });
  // The project would have to leave this list, as it is now covered.
  expect(ofNew.take!(change)).toBe(false);
});

test('who has no right to the hub learns of no client and changes nothing', async () => {
  await signIn('dario@sentrova.test');
  const { data: projects } = await getDataClient().from('projects_view').select('id').limit(1);
  // Dario can read the id of a project from the view, so the refusals below concern a project that
  // exists and not an unknown id.
  const id = projects![0]!.id!;
  expect((await hub()).names).toEqual([]);
  // The sessions come back as an empty list and not as an error, so the test looks at the data.
  expect(await getDataClient().from('rs_sessions').select('*')).toMatchObject({ data: [] });
  await expect(createRequest(request, crypto.randomUUID(), null)).rejects.toThrow('not allowed');
  await expect(updateProject(id, { project_status: 'New' })).rejects.toThrow();
  // 42501 is the PostgreSQL code for insufficient privilege, so it is the database that refuses
  // the note.
  await expect(addProjectNote(id, 'Hello', crypto.randomUUID())).rejects.toMatchObject({ code: '42501' });
});

test('one provider has an appointment, and keeps it until it is done', async () => {
  // The user id only goes into the name under which the read is cached. What load returns depends
  // on who is signed in when it is called, so one function serves every user in this test.
  const appointments = hvivAppointments('anybody', true).load;
  await signIn('maya@sentrova.test');
  expect(await appointments()).toEqual([]);

  await signIn('grace@sentrova.test');
  const [open] = (await appointments()).filter(({ assignedProvider }) => !assignedProvider);
  const id = open!.appointmentId;
  await claimHvivAppointment(id);
  // Accepting twice must succeed for the same provider, because claimHvivAppointment sends its
  // request again when the answer gets lost.
  await claimHvivAppointment(id);
  await signIn('elena@sentrova.test');
  await expect(claimHvivAppointment(id)).rejects.toThrow('Somebody else has already accepted');
  // Nor may Elena change the status of what Grace has accepted.
  await expect(updateHvivStatus(id, 'cancelled')).rejects.toThrow();

  await signIn('grace@sentrova.test');
  // An accepted appointment stays listed after its day, until it is completed.
  await backend.serviceClient().from('hviv_appointments').update({ date: '2026-01-01' }).eq('id', id);
  expect((await appointments()).map(({ appointmentId }) => appointmentId)).toContain(id);
  await updateHvivStatus(id, 'completed');
  // Notes can still be saved after the therapy is completed, whereas the status can't be changed
  // any more, as the next line checks.
  await saveHvivNotes(id, 'Written below ground', '');
  await expect(updateHvivStatus(id, 'pending')).rejects.toThrow('already over');
  expect((await appointments()).map(({ appointmentId }) => appointmentId)).not.toContain(id);
  // The appointment has left the list, but its provider can still load it by its id.
  expect(await hvivAppointment(id).load()).toMatchObject({
    status: 'completed',
    notes: 'Written below ground',
  });
});

test('whoever may give no IV therapy any more leaves what they had accepted to others', async () => {
  const appointments = hvivAppointments('anybody', true).load;
  await signIn('grace@sentrova.test');
  const [open] = (await appointments()).filter(({ assignedProvider }) => !assignedProvider);
  await claimHvivAppointment(open!.appointmentId);
  await signIn('elena@sentrova.test');
  // Lists what is open together with what the signed-in user has accepted, so an id is missing
  // here only while somebody else has the appointment.
  const openIds = async () => (await appointments()).map(({ appointmentId }) => appointmentId);
  expect(await openIds()).not.toContain(open!.appointmentId);
  const users = backend.serviceClient().from('users');
  await users.update({ disabled: true }).eq('email', 'grace@sentrova.test').throwOnError();
  // As soon as Grace is disabled, her appointment is offered to others, without anybody releasing
  // it.
  expect(await openIds()).toContain(open!.appointmentId);
  await claimHvivAppointment(open!.appointmentId);
  // Grace gets her access back only after Elena has accepted, so the appointment remains Elena's.
  await users.update({ disabled: false }).eq('email', 'grace@sentrova.test').throwOnError();

  // A provider who loses the right to give IV therapy still finishes one that is running.
  await updateHvivStatus(open!.appointmentId, 'in_progress');
  await users.update({ p_hydration: false }).eq('email', 'elena@sentrova.test').throwOnError();
  // The list must equal this one entry: the running therapy stays, and open appointments are no
  // longer offered to Elena.
  expect(await openIds()).toEqual([open!.appointmentId]);
  await updateHvivStatus(open!.appointmentId, 'completed');
  await users.update({ p_hydration: true }).eq('email', 'elena@sentrova.test').throwOnError();

  // Elena loses the right but stays with the firm, so she must hear that she needn't come.
  await backend
    .serviceClient()
    .from('hviv_appointments')
    .insert({ date: '2099-01-01', time: 9 })
    .throwOnError();
  // The insert above makes sure that at least one appointment is open here.
  const [next] = (await appointments()).filter(({ assignedProvider }) => !assignedProvider);
  await claimHvivAppointment(next!.appointmentId);
  await users.update({ p_hydration: false }).eq('email', 'elena@sentrova.test').throwOnError();
  // Runs the function that sends the notices at once, so that the test needn't wait for its
  // schedule.
  await backend.serviceClient().functions.invoke('late-notices');
  // Reads the titles that match a LIKE pattern, oldest first, as the signed-in user. Whoever is to
  // be checked must therefore be signed in before the call.
  const told = async (title: string) => {
    const { data } = await getDataClient()
      .from('app_notifications')
      .select('title')
      .like('title', title)
      .order('created_at')
      .throwOnError();
    return data.map((notice) => notice.title);
  };
  const heard = 'Your IV appointments have changed';
  expect(await told('You% IV %')).toEqual([heard]);

  // Once Elena has the right again, she can accept the appointment again. When she loses the right a second time, a
  // colleague accepts at once. So nobody is asked to take over, but Elena hears of it.
  await users.update({ p_hydration: true }).eq('email', 'elena@sentrova.test').throwOnError();
  await claimHvivAppointment(next!.appointmentId);
  await users.update({ p_hydration: false }).eq('email', 'elena@sentrova.test').throwOnError();
  await signIn('marcus@sentrova.test');
  // Marcus may have such notices from before, so the list is taken now and must be the same after
  // the run.
  const before = await told("% can't give IV %");
  // Marcus has to accept before the notices go out. Then nobody needs asking any more, and only
  // Elena's own notice is left to send.
  await claimHvivAppointment(next!.appointmentId);
  await backend.serviceClient().functions.invoke('late-notices');
  expect(await told("% can't give IV %")).toEqual(before);
  await signIn('elena@sentrova.test');
  // The second loss of the right must bring a second notice, although its title equals the first
  // one.
  expect(await told('You% IV %')).toEqual([heard, heard]);
  await backend
    .serviceClient()
    .from('hviv_appointments')
    .delete()
    .eq('id', next!.appointmentId)
    .throwOnError();
  // The tests share one database, so Elena gets her right back, just as the appointment has been
  // deleted above.
  await users.update({ p_hydration: true }).eq('email', 'elena@sentrova.test').throwOnError();
});

test('the customer of a running therapy whose provider is deactivated waits for another, and people hear of it', async () => {
  const service = backend.serviceClient();
  const disable = (disabled: boolean) =>
    service.from('users').update({ disabled }).eq('email', 'marcus@sentrova.test').throwOnError();
  // Expects exactly one running therapy in this room, since single fails on none or several.
  const { data: running } = await service
    .from('hviv_appointments')
    .select('id')
    .eq('status', 'in_progress')
    .eq('concierge_room', '1204')
    .single()
    .throwOnError();
  const appointment = hvivAppointment(running!.id).load;
  const left = { status: 'in_progress', customerName: 'Clara Voss', assignedProvider: undefined };
  const isOffered = async () =>
    (await hvivAppointments('anybody', true).load()).some(
      ({ appointmentId }) => appointmentId === running!.id,
    );

  // Sends the notices that are due and returns those about Marcus. It deletes them as it reads
  // them, so a second call would return only new ones and none are left for other tests.
  const told = async () => {
    // The notices go out within a minute, when this function runs.
    await service.functions.invoke('late-notices');
    const { data } = await service
      .from('app_notifications')
      .delete()
      .like('title', 'Marcus Hale%IV%')
      .select('title, body, data')
      .throwOnError();
    return data;
  };

  await disable(true);
  const isUrgent = ({ title }: { title: string }) => title === "Marcus Hale can't finish an IV in progress";
  // Four of the notices are urgent: three carry the id of the appointment and one has none.
  // Sorting puts undefined last, which is why it ends the expected list.
  const news = await told();
  // Grace, Elena and Ada can take the appointment over. Sofia only schedules, so her notice doesn't lead to it.
  expect(
    news
      .filter(isUrgent)
      .map(({ data }) => data.appointmentId)
      .toSorted(),
  ).toEqual([...Array(3).fill(running!.id), undefined]);
  expect(news.find(isUrgent)!.body).toMatch(
    /^This appointment needs somebody else: .* · Harbor Lounge · Room 1204$/,
  );
  // Besides the four urgent notices, four others about Marcus and IV therapy go out, which makes
  // eight.
  expect(news).toHaveLength(8);
  await signIn('sofia@sentrova.test');
  // Sofia gets a notice but can't load the appointment, so a link to it would lead her nowhere.
  expect(await appointment()).toBeNull();
  await signIn('grace@sentrova.test');
  expect(await appointment()).toMatchObject(left);
  expect(await isOffered()).toBe(true);

  // When Marcus is back, the appointment stays open until somebody accepts it.
  await disable(false);
  // Getting his access back must not return the appointment to Marcus by itself.
  expect(await isOffered()).toBe(true);
  await claimHvivAppointment(running!.id);
  // Accepting a running therapy keeps it in progress and doesn't set it back to an earlier status.
  expect(await appointment()).toMatchObject({ status: 'in_progress', assignedProvider: expect.any(String) });
  await updateHvivStatus(running!.id, 'completed');
});

test('schedulers hear whom to call when a provider cancels an appointment', async () => {
  const service = backend.serviceClient();
  // Sorted by time, so booked[0] is the paid appointment at 9 and booked[1] the one at 10 without
  // a customer.
  const { data: booked } = await service
    .from('hviv_appointments')
    .insert([
      {
        date: '2099-01-01',
        time: 9,
        customer: 'demo_iv_customer_1',
        location_name: 'Pier Lounge',
        payment_status: 'paid',
        payment_amount: 180,
        gratuity: 20,
      },
      { date: '2099-01-01', time: 10 },
    ])
    .select('id')
    .order('time')
    .throwOnError();
  await signIn('grace@sentrova.test');
  for (const { id } of booked) await claimHvivAppointment(id as string);
  // This client acts as Grace directly on the table, past the app's own functions. The database
  // itself must refuse to clear the status.
  const grace = await backend.signedIn('grace@sentrova.test');
  const vanish = grace.from('hviv_appointments').update({ status: null }).eq('id', booked[0]!.id);
  expect((await vanish).error).toMatchObject({ code: '42501' });
  await updateHvivStatus(booked[0]!.id as string, 'cancelled');
  // Nobody is told what the office itself cancels.
  await service
    .from('hviv_appointments')
    .update({ status: 'cancelled' })
    .eq('id', booked[1]!.id)
    .throwOnError();
  // Sofia may no longer schedule when the notices go out, so she mustn't get the customer's number.
  const allow = (p_scheduling: boolean) =>
    service.from('users').update({ p_scheduling }).eq('first_name', 'Sofia').throwOnError();
  await allow(false);
  // The function runs twice so that a notice sent again by the second run would show up in the
  // list of recipients below.
  for (let minute = 0; minute < 2; minute++) await service.functions.invoke('late-notices');

  // Read after Sofia has lost the right, so she isn't among the expected recipients.
  const { data: schedulers } = await service.from('users').select('auth_user_id').eq('p_scheduling', true);
  const { data: told } = await service
    .from('app_notifications')
    .select('user_id, body')
    .eq('title', 'Grace Lin cancelled IV therapy')
    .throwOnError();
  // All recipients get the same text, in which 180 and 20 appear as $180.00 and $20.00. A notice
  // about the appointment that the office cancelled would add a second text to the set.
  expect(new Set(told.map(({ body }) => body))).toEqual(
    new Set([
      'Clara Voss, (212) 555-0191 · Thu, Jan 1, 09:00 · Pier Lounge · Already paid: $180.00 + $20.00 gratuity',
    ]),
  );
  // Compared as sorted lists and not as sets, so that a scheduler who is told twice makes the test
  // fail.
  expect(told.map(({ user_id }) => user_id).toSorted()).toEqual(
    schedulers!.map(({ auth_user_id }) => auth_user_id).toSorted(),
  );
  await allow(true);
});

test('notes reach the patient whoever holds the appointment by then, and none replaces another', async () => {
  const service = backend.serviceClient();
  const people = ['grace@sentrova.test', 'elena@sentrova.test'];
  const { data: users } = await service.from('users').select('email, bubble_user_id').in('email', people);
  // Assigns the appointment as the service, without the provider accepting it. It uses the id
  // declared further down, so it can be called only after the insert.
  const giveTo = (email: string) =>
    service
      .from('hviv_appointments')
      .update({ assigned_provider: users!.find((user) => user.email === email)!.bubble_user_id })
      .eq('id', id)
      .throwOnError();
  const { data: some } = await service
    .from('hviv_appointments')
    .insert({ status: 'in_progress', date: '2027-01-01', notes: 'BP 120/80.' })
    .select('id')
    .single()
    .throwOnError();
  const id = some!.id as string;
  // Reads the notes as the service, so the result doesn't depend on who is signed in.
  const stored = async () =>
    (await service.from('hviv_appointments').select('notes').eq('id', id).single()).data!.notes;

  await signIn('marcus@sentrova.test');
  // Marcus has never held the appointment, so he is refused with an error. Grace, who held it
  // once, gets null further down.
  await expect(saveHvivNotes(id, 'Hello', '')).rejects.toThrow('not allowed');

  await giveTo('grace@sentrova.test');
  // Passing it on from Grace to Elena makes Grace a former holder, whose notes must still arrive.
  await giveTo('elena@sentrova.test');
  await signIn('elena@sentrova.test');
  // The stored notes still equal what Elena began from, so her text simply replaces them.
  expect(await saveHvivNotes(id, 'BP 120/80. Drip stopped.', 'BP 120/80.')).toBe('BP 120/80. Drip stopped.');

  // Grace wrote these notes without a network. They are sent after she was deactivated, and sent twice.
  await signIn('grace@sentrova.test');
  await service.from('users').update({ disabled: true }).eq('email', 'grace@sentrova.test').throwOnError();
  for (let tries = 0; tries < 2; tries++) {
    // Null tells Grace's app that the appointment is no longer hers, although her notes are kept.
    expect(await saveHvivNotes(id, 'BP 120/80. Allergic to latex!', 'BP 120/80.')).toBeNull();
  }
  await service.from('users').update({ disabled: false }).eq('email', 'grace@sentrova.test').throwOnError();
  // Of Grace's text, only what she added to "BP 120/80." is taken over. It goes on a line of its
  // own under her name, and her second try adds nothing.
  const both = 'BP 120/80. Drip stopped.\nGrace Lin: Allergic to latex!';
  expect(await stored()).toBe(both);

  // Elena's phone doesn't know of Grace's notes yet. It sends its own twice, as after a lost answer.
  await signIn('elena@sentrova.test');
  for (let tries = 0; tries < 2; tries++) {
    // Elena's text replaces only the part that she began from, "BP 120/80. Drip stopped.", and
    // Grace's line below it stays. The second try finds that part already replaced and must return
    // the same notes.
    expect(await saveHvivNotes(id, 'BP 120/80. Drip goes on.', 'BP 120/80. Drip stopped.')).toBe(
      'BP 120/80. Drip goes on.\nGrace Lin: Allergic to latex!',
    );
  }
});
