/** @jest-environment ./src/testing/withBackend.ts */
import type { AccountId } from '@/lib/ids';
import { backend, signIn } from '@/testing/backend';
import { loseAnswer } from '@/testing/lostAnswer';

import { sendPasswordReset } from './accounts/accounts';
import { setAuditFlag } from './accounts/auditFlags';
import { createDraftGame } from './bingo/games';
import { requestChartDeletion } from './charts/chart';
import { findOrCreateDM } from './chat/channels';
import { createFacility, deleteFacility } from './facilities';
import { createAvailabilityBlock, removeAvailabilityBlock } from './marketplace/availability';
import { setCampaignStatus } from './recruitment/campaigns';
import { updateCandidateStatus } from './recruitment/candidates';
import { requestPasswordReset } from './session/requestPasswordReset';
import { endAdminTimesheet, startAdminTimesheet } from './timesheets/adminTimesheets';

const service = backend.serviceClient();
/** The rows that `act` adds to the table. */
async function added(table: string, act: () => Promise<unknown>) {
  const read = async () => (await service.from(table).select().throwOnError()).data as { id: string }[];
  const before = new Set((await read()).map(({ id }) => id));
  await act();
  return (await read()).filter(({ id }) => !before.has(id));
}

test('a chart is to be deleted, and its supervisors are told once', async () => {
  const maya = await signIn('maya@sentrova.test');
  const { data: me } = await service.from('users').select('bubble_user_id').eq('auth_user_id', maya).single();
  const row = { intake_provider: me!.bubble_user_id, patient_care_team: [me!.bubble_user_id] };
  const { data: chart } = await service.from('charts').insert(row).select('id').single().throwOnError();
  const notices = await added('app_notifications', async () => {
    loseAnswer('request-chart-deletion');
    await requestChartDeletion({ id: chart.id as string, referenceEvent: '' }, 'Maya');
  });
  expect(notices.length).toBeGreaterThan(0);
  expect(new Set(notices.map((notice) => (notice as unknown as { user_id: string }).user_id)).size).toBe(
    notices.length,
  );
});

test('office work starts and ends once', async () => {
  const contractorAuthId = await signIn('maya@sentrova.test');
  const start = { contractorAuthId, category: 'Load In', location: null, linkedEvent: null };
  const started = await added('timesheets', async () => {
    loseAnswer('timesheets');
    const id = await startAdminTimesheet(start);
    expect(await startAdminTimesheet(start)).toBe(id);
    loseAnswer('timesheets', 1, 'PATCH');
    await endAdminTimesheet(id, null);
  });
  expect(started).toMatchObject([{ status: 'Submitted' }]);
});

test('an applicant has the new status', async () => {
  await signIn('ruben@sentrova.test');
  const { data } = await service.from('candidates').insert({ first_name: 'Lea' }).select().single();
  loseAnswer('update_candidate_status');
  await updateCandidateStatus(data!.id as string, 'Contacted');
  const { data: now } = await service.from('candidates').select('status').eq('id', data!.id).single();
  expect(now).toEqual({ status: 'Contacted' });
});

test('a posting is closed', async () => {
  await signIn('ruben@sentrova.test');
  const { data } = await service.from('campaigns').insert({ title: 'Winter Games' }).select().single();
  loseAnswer('campaigns', 1, 'PATCH');
  await setCampaignStatus(data!.id as string, 'Closed');
  const { data: now } = await service.from('campaigns').select('status').eq('id', data!.id).single();
  expect(now).toEqual({ status: 'Closed' });
});

test('two people get one conversation', async () => {
  await signIn('dario@sentrova.test');
  const { data: other } = await service.from('chat_users').select('id').eq('first_name', 'Ruben').single();
  const made = await added('threads', async () => {
    loseAnswer('find_or_create_dm');
    await findOrCreateDM(other!.id as AccountId);
  });
  expect(made).toHaveLength(1);
});

test('a tent, and a time when somebody can’t work, are gone', async () => {
  await signIn('dario@sentrova.test');
  const { data: event } = await service.from('events').select('bubble_id').limit(1).single();
  const { id } = await createFacility(event!.bubble_id as string, 'Tent 99', { id: 'tent-99' });
  loseAnswer('medical_facilities', 1, 'DELETE');
  await deleteFacility(id);

  const [block] = await added('availability_blocks', () =>
    createAvailabilityBlock({ startsAt: '2099-01-01T00:00:00Z', endsAt: '2099-01-02T00:00:00Z' }),
  );
  loseAnswer('clear_availability_block');
  expect(await removeAvailabilityBlock(block!.id)).toBe(true);
  expect(await removeAvailabilityBlock(block!.id)).toBe(false);
});

test('an event gets one bingo card', async () => {
  await signIn('dario@sentrova.test');
  const { data: event } = await service.from('events').select('bubble_id').limit(1).single();
  const made = await added('bingo_games', async () => {
    loseAnswer('bingo_games');
    await createDraftGame(event!.bubble_id as string, { id: '', name: 'Dario' } as never);
  });
  expect(made).toHaveLength(1);
});

test('who gets the right to follow others has it, and the log tells it once', async () => {
  await signIn('ada@sentrova.test');
  const { data: owen } = await service.from('users').select('id').eq('first_name', 'Owen').single();
  const lines = await added('activity_events', async () => {
    loseAnswer('rpc_user_update_audit_flags');
    await setAuditFlag(owen!.id as string, 'p_tech_support', true);
  });
  expect(lines.filter((line) => 'action' in line && line.action === 'audit_rights_updated')).toHaveLength(1);
});

test.each([
  ['owen', requestPasswordReset],
  // Milo still signs in at the legacy back end.
  ['milo', requestPasswordReset],
  ['hana', sendPasswordReset],
])(
  '%s gets one mail for a new password, however often it is asked for within a minute',
  async (name, ask) => {
    await signIn('ada@sentrova.test');
    const email = `${name}@sentrova.test`;
    const mails = async () => {
      const answer = await fetch(`${backend.url}/local/mail`, { headers: { apikey: backend.serviceKey } });
      return ((await answer.json()) as { to: string }[]).filter(({ to }) => to === email).length;
    };
    loseAnswer('auth-forgot-password', 2);
    await ask(email);
    expect(await mails()).toBe(1);
    await ask(email);
    expect(await mails()).toBe(1);
  },
);
