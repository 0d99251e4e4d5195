/** @jest-environment ./src/testing/withBackend.ts */
import { randomUUID } from 'node:crypto';

import { searchChatUsers } from '@/api/chat/chatUsers';
import { searchStaff } from '@/api/staff';
import { fetchTrainings, submitTraining, updateTrainingVerification } from '@/api/trainings';
import { signInWithPassword } from '@/api/session/signIn';
import { getStateById, initializeStatesCache } from '@/api/usStates';
import { getDataClient } from '@/services/supabaseData';
import { backend, signIn } from '@/testing/backend';
import { inHours } from '@/testing/inHours';

import {
  adminUpdateUser,
  fetchAdminUserDetail,
  fetchUserStats,
  LEGACY_USER_FIELD_COLUMNS,
  searchUsers,
  sendPasswordReset,
} from './accounts';
import { auditRights, setAuditFlag } from './auditFlags';
import { addContractor } from './contractors';
import { formOf, updatesOf, type AccountForm } from './form';
import { accessLock, mayGive, PERMISSION_FLAGS } from './vocabulary';

const ids: Record<string, string> = {};
const mailOf = (name: string) => `${name.toLowerCase()}@sentrova.test`;

beforeAll(async () => {
  const { data } = await backend
    .serviceClient()
    .from('users')
    .select('bubble_user_id, first_name')
    .throwOnError();
  for (const { bubble_user_id, first_name } of data) ids[first_name] = bubble_user_id;
});

const DISABLED = { Disabled: true };
const PAYROLL = { [PERMISSION_FLAGS.payroll.legacyName]: true };
const SCHEDULING = { [PERMISSION_FLAGS.scheduling.legacyName]: true };
const GIVES_ADMIN = { [PERMISSION_FLAGS.canGiveAdmin.legacyName]: true };
const PHYSICIAN = { primary_role: 'Physician' };
const level = (number: number) => ({ '⚙\uFE0F Level': 'whatever', '⚙\uFE0F Level Number': number });

test.each([
  ['Owen', 'Maya', { Phone: '2125550000' }, 'not allowed'],
  ['Dario', 'Maya', { Phone: '2125550000' }, 'not allowed'],
  ['Marcus', 'Ada', DISABLED, 'above yours'],
  ['Marcus', 'Ada', { Phone: '2125550110' }, null],
  ['Marcus', 'Marcus', PAYROLL, 'your own access'],
  ['Marcus', 'Marcus', { Gender: 'Male' }, null],
  ['Marcus', 'Maya', PAYROLL, 'permissions that you have'],
  ['Marcus', 'Maya', GIVES_ADMIN, 'permissions that you have'],
  ['Ruben', 'Maya', SCHEDULING, null],
  ['Ruben', 'Maya', level(6), 'up to your own'],
  ['Ruben', 'Marcus', level(2), 'above yours'],
  ['Ruben', 'Maya', level(8), 'no such access level'],
  ['Elena', 'Elena', level(10), 'up to your own'],
  ['Elena', 'Maya', PAYROLL, null],
  ['Elena', 'Ada', DISABLED, 'above yours'],
  ['Elena', 'Ada', { [PERMISSION_FLAGS.manageUsers.legacyName]: false }, 'above yours'],
  ['Marcus', 'Marcus', PHYSICIAN, 'your own access'],
  ['Marcus', 'Marcus', { authorized_roles: ['Physician'] }, 'your own access'],
  ['Marcus', 'Maya', PHYSICIAN, null],
  ['Ada', 'Elena', DISABLED, null],
])('%s changes %s: %j', async (editor, person, changes, refusal) => {
  await signIn(mailOf(editor));
  const change = adminUpdateUser(ids[person]!, changes);
  if (refusal) await expect(change).rejects.toMatchObject({ message: expect.stringContaining(refusal) });
  else await change;
  await backend
    .serviceClient()
    .from('users')
    .update({ disabled: false })
    .eq('first_name', 'Elena')
    .throwOnError();
});

test('who may follow the others is decided from above too', async () => {
  await signIn(mailOf('Elena'));
  const { id: adas } = await auditRights(ids.Ada!).load();
  await expect(setAuditFlag(adas, 'p_audit_review', true)).rejects.toThrow('above yours');
  const { id: mayas } = await auditRights(ids.Maya!).load();
  await setAuditFlag(mayas, 'p_audit_review', false);
});

test('the firm keeps somebody who makes administrators and manages people', async () => {
  await signIn(mailOf('Ada'));
  const refusal = 'Make somebody else an administrator first.';
  for (const changes of [DISABLED, level(6), { [PERMISSION_FLAGS.manageUsers.legacyName]: false }]) {
    await expect(adminUpdateUser(ids.Ada!, changes)).rejects.toMatchObject({ message: refusal });
  }
  await adminUpdateUser(ids.Elena!, level(10));
  await adminUpdateUser(ids.Ada!, level(7));
  await signIn(mailOf('Elena'));
  await expect(adminUpdateUser(ids.Elena!, level(7))).rejects.toMatchObject({ message: refusal });
  await adminUpdateUser(ids.Ada!, level(10));
  await adminUpdateUser(ids.Elena!, level(7));
});

test('a form shows the rules that the server has', () => {
  const ruben = { id: 'r', levelNumber: 5, canGiveAdmin: false, recruitment: true };
  const marcus = { id: 'm', levelNumber: 6, canGiveAdmin: false, fleet: true };
  expect(accessLock(ruben, marcus)).toMatch('above yours');
  expect(accessLock(marcus, marcus)).toMatch('your own');
  expect(accessLock(marcus, ruben)).toBeNull();
  expect(accessLock({ ...marcus, canGiveAdmin: true }, { id: 'a', levelNumber: 10 })).toMatch('above yours');
  const given = ['fleet', 'timeReview', 'payroll', 'canGiveAdmin', 'auditReview'] as const;
  expect(given.map((key) => mayGive(marcus, key))).toEqual([true, true, false, false, false]);
  expect(mayGive({ ...marcus, canGiveAdmin: true }, 'auditReview')).toBe(true);
});

test('what two managers correct at once both stays, and words and numbers of a level agree', async () => {
  await signIn(mailOf('Marcus'));
  const grace = await fetchAdminUserDetail(ids.Grace!);
  await adminUpdateUser(grace.id, {
    Phone: '(646) 555-0199',
    Phone_E164: '+16465550199',
  });
  await signIn(mailOf('Ruben'));
  await adminUpdateUser(grace.id, { primary_role: 'Nurse Practitioner', 'Home State': 'NJ', ...level(3) });
  expect(await fetchAdminUserDetail(grace.id)).toMatchObject({
    phone: '(646) 555-0199',
    role: 'Nurse Practitioner',
    level: 'Level 3 - Auditor',
    homeState: expect.stringMatching(/^1600000000000x/),
  });
  // Both managers had the form open with the old name.
  await adminUpdateUser(grace.id, { 'First Name': 'Gracie', 'Full Name': 'Gracie Lin' });
  await adminUpdateUser(grace.id, { 'Last Name': 'Ling', 'Full Name': 'Grace Ling' });
  expect((await fetchAdminUserDetail(grace.id)).fullName).toBe('Gracie Ling');
  await adminUpdateUser(grace.id, { 'First Name': 'Grace', 'Last Name': 'Lin' });
  await expect(adminUpdateUser(grace.id, { 'Last Name': 'n'.repeat(1_000_000) })).rejects.toThrow('is short');
  // A field that `LEGACY_USER_FIELD_COLUMNS` doesn't name isn't sent.
  await adminUpdateUser(grace.id, { 'SMS?': false });
  expect(Object.keys(LEGACY_USER_FIELD_COLUMNS)).toHaveLength(39);
});

test('a save sends what was changed, and what a record names by its id stays so', async () => {
  await initializeStatesCache();
  await signIn(mailOf('Marcus'));
  const stored = await fetchAdminUserDetail(ids.Owen!);
  const [newYork, texas] = [getStateById('NY')!, getStateById('TX')!];
  const owen = { ...stored, levelNumber: 3, level: '', authorizedRegions: [newYork.id] };
  const form = formOf(owen);
  const sent = (changes: Partial<AccountForm>) => updatesOf(changes, { ...form, ...changes }, owen);
  expect(form.authorizedRegions).toEqual(['NJ', 'NY']);
  expect(sent({ gender: 'Male' })).toEqual({ Gender: 'Male' });
  expect(sent({ authorizedRegions: ['NY', 'PA'] })).toEqual({ authorized_regions: [newYork.id, 'NJ', 'PA'] });
  expect(sent({ homeStateId: texas.id })).toEqual({
    'Home State': texas.id,
    authorized_regions: [newYork.id, 'NJ', 'TX'],
  });
  expect(sent({ homeStateId: texas.id, authorizedRegions: ['NY'] })).toMatchObject({
    authorized_regions: [newYork.id, 'TX'],
  });
  expect(sent({ phone: '', levelNumber: 2 })).toEqual({
    Phone: '',
    Phone_E164: '',
    '⚙\uFE0F Level': 'Level 2 - Contractor',
    '⚙\uFE0F Level Number': 2,
  });
  expect(sent({ lastName: ' Reed ' })).toEqual({ 'Last Name': 'Reed', 'Full Name': 'Owen Reed' });
  expect(() => sent({ phone: '555', lastName: ' ' })).toThrow('First and last name');
  expect(() => sent({ phone: '555' })).toThrow('10-digit');
  expect(() => sent({ email: 'owen@home' })).toThrow('valid email');
  expect(() => sent({ email: ' ' })).toThrow('valid email');
});

test('a corrected address leaves the sign-in as it is', async () => {
  await signIn(mailOf('Marcus'));
  await expect(adminUpdateUser(ids.Hana!, { Email: 'Maya@sentrova.test' })).rejects.toThrow(
    'already belongs',
  );
  await expect(adminUpdateUser(ids.Milo!, { Email: 'new@sentrova.test' })).rejects.toThrow('signs in with');
  await adminUpdateUser(ids.Hana!, { Email: 'Hana.Wells@sentrova.test' });
  expect(await fetchAdminUserDetail(ids.Hana!)).toMatchObject({
    email: 'hana.wells@sentrova.test',
    signInEmail: 'hana@sentrova.test',
  });
  // Hana still chooses a new password by her old address, so nobody else can have it.
  await expect(adminUpdateUser(ids.Owen!, { Email: 'hana@sentrova.test' })).rejects.toThrow(
    'already belongs',
  );
});

test('the right to manage people shows nobody their private details below the level for it', async () => {
  const service = backend.serviceClient();
  const change = (name: string, values: { home_address?: string; p_manage_users?: boolean }) =>
    service.from('users').update(values).eq('first_name', name).throwOnError();
  await change('Ada', { home_address: '1 Main Street' });
  const addressOfAda = async () => {
    const people = getDataClient().from('users').select('home_address').eq('first_name', 'Ada');
    return (await people.single().throwOnError()).data.home_address;
  };
  await change('Hana', { p_manage_users: true });
  await signIn(mailOf('Hana'));
  expect(await addressOfAda()).toBeNull();
  await change('Hana', { p_manage_users: false });
  await signIn(mailOf('Marcus'));
  expect(await addressOfAda()).toBe('1 Main Street');
});

test('people are found by what a manager knows of them', async () => {
  await signIn(mailOf('Uma'));
  await expect(searchUsers({ query: 'maya' })).rejects.toThrow('not allowed');

  // Nico is deactivated, so it doesn't matter that he has no home state.
  const people = backend.serviceClient().from('users');
  await people.update({ home_state_id: null }).eq('first_name', 'Nico').throwOnError();
  await signIn(mailOf('Marcus'));
  const found = async (filters: Parameters<typeof searchUsers>[0]) =>
    (await searchUsers(filters)).users.map(({ firstName }) => firstName);
  expect(await found({ query: ' OWEN@ ' })).toEqual(['Owen']);
  expect(await found({ query: '(201) 555-0102' })).toEqual(['Owen']);
  expect(await found({ query: '+1 201 555 0102' })).toEqual(['Owen']);
  expect(await found({ status: 'inactive' })).toEqual(['Nico']);
  expect(await found({ levelNumber: 7 })).toEqual(['Ada', 'Elena']);
  expect(await found({ homeState: 'Connecticut' })).toEqual(['Sofia']);
  expect(await found({ needsAttention: true })).toEqual(['Grace', 'Maya']);
  expect(await searchUsers({}, 10, 2)).toMatchObject({ cursor: 12, count: 14, remaining: 2 });

  const stats = await fetchUserStats();
  expect(stats).toMatchObject({ total: 14, needsAttention: 2 });
  for (const category of ['activeNow', 'checkedIn', 'scheduledToday'] as const) {
    expect([category, (await searchUsers({ [category]: true })).count]).toEqual([category, stats[category]]);
  }
  const working = (await searchUsers({ checkedIn: true })).users[0];
  expect((await fetchAdminUserDetail(working!.id)).currentShift).toBe(working!.currentShift);
});

test('names are found as people type them, in each list', async () => {
  await signIn(mailOf('Marcus'));
  const rename = (first: string, last: string) =>
    adminUpdateUser(ids.Owen!, { 'First Name': first, 'Last Name': last, 'Full Name': `${first} ${last}` });
  await rename('Zoë', 'Muñoz O’Brien');
  for (const query of ['zoe  munoz', 'ZOË MUÑOZ', "O'Brien"]) {
    expect([query, (await searchUsers({ query })).users.map(({ id }) => id)]).toEqual([query, [ids.Owen]]);
  }
  for (const text of ['munoz', 'Zoë', "O'Brien"]) {
    const found = [
      (await searchStaff(text)).map(({ id }) => id),
      (await searchChatUsers(text)).map(({ bubbleUserId }) => bubbleUserId),
    ];
    expect([text, ...found]).toEqual([text, [ids.Owen], [ids.Owen]]);
  }
  await rename('Owen', 'Reid');
});

test('a contractor whose answer got lost has one account and one mail', async () => {
  const [email, state] = [' Tess@Sentrova.test', 'new York'];
  const tess = { firstName: ' Tess', lastName: 'Ray ', email, phone: '', state };
  await signIn(mailOf('Owen'));
  await expect(addContractor(tess)).rejects.toThrow('permission to add contractors');
  await signIn(mailOf('Ruben'));
  await addContractor(tess);
  await addContractor(tess);
  await expect(addContractor({ ...tess, firstName: 'Tom' })).rejects.toThrow('belongs to Tess Ray');
  await expect(addContractor({ ...tess, email: 'owen@sentrova.test' })).rejects.toThrow(
    'belongs to Owen Reid',
  );
  const { users } = await searchUsers({ query: 'tess@sentrova.test' });
  expect(users).toMatchObject([
    {
      fullName: 'Tess Ray',
      levelNumber: 2,
      homeState: expect.stringMatching(/^1600000000000x/),
      id: expect.stringMatching(/^\d+x\d{18}$/),
    },
  ]);
  expect(await mailsTo('tess@sentrova.test')).toHaveLength(1);
});

async function mailsTo(address: string): Promise<{ to: string; link: string }[]> {
  const answer = await fetch(`${backend.url}/local/mail`, { headers: { apikey: backend.serviceKey } });
  const mails = (await answer.json()) as { to: string; link: string }[];
  return mails.filter(({ to }) => to === address);
}

const lastTokenTo = async (address: string) =>
  new URL((await mailsTo(address)).at(-1)!.link).searchParams.get('token_hash')!;

async function withLinkTo(address: string) {
  const client = backend.client();
  await client.auth.verifyOtp({ type: 'recovery', token_hash: await lastTokenTo(address) });
  return client;
}

/** Adds Devon under this address, as whoever is signed in, and gives his id. */
async function addDevon(email: string, lastName: string): Promise<string> {
  await addContractor({ firstName: 'Devon', lastName, email, phone: '' });
  return (await searchUsers({ query: email })).users[0]!.id;
}

async function assignShift(provider: string): Promise<string> {
  const times = { shift_start_date: inHours(0), shift_end_date: inHours(8) };
  const shift = { bubble_id: randomUUID(), status: 'Assigned', provider, ...times };
  await backend.serviceClient().from('shifts').insert(shift).throwOnError();
  return shift.bubble_id;
}

test('a new colleague whose address is corrected has the account, and whoever had the old one is out', async () => {
  const [wrong, right] = ['devon@elsewhere.test', 'devon@sentrova.test'] as const;
  await signIn(mailOf('Ruben'));
  const devon = await addDevon(wrong, 'Hart');
  const stranger = backend.client();
  const { data } = await stranger.auth.verifyOtp({ type: 'recovery', token_hash: await lastTokenTo(wrong) });
  await stranger.auth.updateUser({ password: 'finders-keepers' });
  const phone = {
    user_id: data.user!.id,
    expo_push_token: 'ExponentPushToken[stranger]',
    platform: 'android',
  };
  await stranger.from('device_tokens').insert(phone).throwOnError();
  await sendPasswordReset(wrong);
  const unopened = { type: 'recovery', token_hash: await lastTokenTo(wrong) } as const;
  // Whoever knows the right address could have signed up with it.
  await backend.client().auth.signUp({ email: right, password: 'finders-keepers' });

  // Devon can't get into the app, so the office has checked him in.
  const shift_id = await assignShift(devon);
  await signIn(mailOf('Marcus'));
  const byOffice = { shift_id, clock_in_time: inHours(0) };
  await getDataClient().functions.invoke('shift-admin-clock-in', { body: byOffice });
  expect(await fetchAdminUserDetail(devon)).toMatchObject({ signInEmail: wrong, signInFollows: true });
  await expect(adminUpdateUser(devon, { Email: mailOf('Owen') })).rejects.toThrow('already belongs');
  await adminUpdateUser(devon, { Email: right });
  expect(await fetchAdminUserDetail(devon)).toMatchObject({ email: right, signInEmail: right });

  const seen = ['users', 'shifts', 'device_tokens'].map((table) => stranger.from(table).select());
  expect((await Promise.all(seen)).map((answer) => answer.data)).toEqual([[], [], []]);
  expect((await stranger.from('device_tokens').insert(phone)).error).toMatchObject({ code: '42501' });
  for (const email of [wrong, right]) {
    const saved = { email, password: 'finders-keepers' };
    expect((await backend.client().auth.signInWithPassword(saved)).error?.code).toBe('invalid_credentials');
  }
  expect((await backend.client().auth.verifyOtp(unopened)).error?.code).toBe('otp_expired');
  expect((await stranger.auth.refreshSession()).error).not.toBeNull();
  const mailed = (await mailsTo(wrong)).length;
  await sendPasswordReset(wrong);
  expect(await mailsTo(wrong)).toHaveLength(mailed);

  // Ruben never got the answer, and sends the form again.
  await signIn(mailOf('Ruben'));
  await addContractor({ firstName: 'Devon', lastName: 'Hart', email: wrong, phone: '' });
  expect(await mailsTo(wrong)).toHaveLength(mailed);

  await sendPasswordReset(right);
  // A token only tells in which second it was made, so the next one must come later.
  await new Promise((resolve) => setTimeout(resolve, 1000));
  const own = await withLinkTo(right);
  expect((await own.from('users').select('email').eq('bubble_user_id', devon)).data).toEqual([
    { email: right },
  ]);
});

test('nobody gets into an account by its address that has worked, is older, or may do more than they', async () => {
  const service = backend.serviceClient();
  const cases: [string, (id: string) => PromiseLike<unknown>][] = [
    [
      'level',
      (id) => service.from('users').update({ user_level: 6 }).eq('bubble_user_id', id).throwOnError(),
    ],
    [
      'right',
      (id) => service.from('users').update({ p_tech_support: true }).eq('bubble_user_id', id).throwOnError(),
    ],
    [
      'age',
      (id) =>
        service
          .from('activity_events')
          .update({ occurred_at: new Date(Date.now() - 15 * 86_400_000) })
          .eq('entity_id', id)
          .throwOnError(),
    ],
    [
      'work',
      async (id) => {
        const shift_id = await assignShift(id);
        const devon = await withLinkTo('work@sentrova.test');
        const body = { shift_id, latitude: 40.7, longitude: -74 };
        await devon.functions.invoke('shift-check-in', { body });
      },
    ],
    [
      'office',
      async (id) => {
        await service.from('users').update({ p_time_tracking: true }).eq('bubble_user_id', id).throwOnError();
        const devon = await withLinkTo('office@sentrova.test');
        const contractor = (await devon.auth.getUser()).data.user!.id;
        await devon
          .from('timesheets')
          .insert({ type: 'admin', status: 'In Progress', contractor })
          .throwOnError();
      },
    ],
  ];
  await signIn(mailOf('Ruben'));
  for (const [name, change] of cases) {
    const signInEmail = `${name}@sentrova.test`;
    const devon = await addDevon(signInEmail, name);
    await change(devon);
    await adminUpdateUser(devon, { Email: `new-${name}@sentrova.test` });
    expect(await fetchAdminUserDetail(devon)).toMatchObject({ signInEmail, signInFollows: false });
  }
});

test('a training is filed once, and counts after a manager has checked it', async () => {
  const cpr = {
    trainingType: 'ACLS',
    issuingState: 'New Jersey',
    issueDate: '3/7/25',
    expirationDate: '03/07/2027',
  };
  await signIn(mailOf('Owen'));
  const sent = crypto.randomUUID();
  await expect(submitTraining({ ...cpr, expirationDate: '3/7/25' }, sent)).rejects.toThrow('must be after');
  const id = await submitTraining(cpr, sent);
  expect(await submitTraining(cpr, sent)).toBe(id);
  const filed = (await fetchTrainings(ids.Owen!)).filter(({ trainingType }) => trainingType === 'ACLS');
  expect(filed).toMatchObject([{ id, expirationDate: '2027-03-07' }]);
  await expect(submitTraining({ ...cpr, documentUri: 'demo/maya-cpr.pdf' }, sent)).rejects.toThrow(
    'your own',
  );
  expect(await fetchTrainings(ids.Maya!)).toEqual([]);

  await signIn(mailOf('Maya'));
  await expect(submitTraining({ ...cpr, trainingType: 'PALS' }, sent)).rejects.toThrow();

  await signInWithPassword(mailOf('Owen'), 'night-shift');
  await expect(updateTrainingVerification(id, true)).rejects.toThrow();
  await signInWithPassword(mailOf('Marcus'), 'night-shift');
  await updateTrainingVerification(id, true);
  await updateTrainingVerification(id, true);
  const { data: checks } = await backend
    .serviceClient()
    .from('activity_events')
    .select('action')
    .eq('entity_id', id)
    .throwOnError();
  expect(checks).toEqual([{ action: 'training_verified' }]);
  const own = await submitTraining({ ...cpr, trainingType: 'PALS' }, crypto.randomUUID());
  await expect(updateTrainingVerification(own, true)).rejects.toThrow();
  expect((await fetchTrainings(ids.Owen!)).find((training) => training.id === id)).toMatchObject({
    verified: true,
    trainingDate: '2025-03-07',
  });
  const { data } = await getDataClient()
    .storage.from('training-documents')
    .createSignedUrl('demo/maya-cpr.pdf', 60);
  expect((await fetch(data!.signedUrl)).headers.get('content-type')).toBe('application/pdf');
});
