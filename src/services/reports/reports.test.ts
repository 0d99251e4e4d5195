/** @jest-environment ./src/testing/withBackend.ts */
import { backend, signIn } from '@/testing/backend';

import { endSession, recordFix, startSession } from '../location/gpsSessions';
import { getOwnSession } from '../supabaseData';

import { getInstallId, recordClientInfo } from './clientInfo';
import { recordRequest, resetMeter } from './usageMeter';
import { flushUsage } from './usageReport';

jest.mock('expo-updates', () => ({ isEmbeddedLaunch: true, channel: '', updateId: null }));

const START = '2026-03-01T10:00:00.000Z';
const END = '2026-03-01T11:00:00.000Z';

/** Reads what was reported since the last call, and deletes it. */
async function takeRows(table: 'client_installs' | 'client_usage') {
  const { data } = await backend.serviceClient().from(table).delete().not('user_id', 'is', null).select();
  return data!;
}

test('the phone is described at every sign-in, and otherwise at most every five minutes', async () => {
  const userId = await signIn('maya@sentrova.test');
  await backend.fault({ kind: 'fail', path: 'record_my_client_info' });
  await recordClientInfo(userId);
  expect(await takeRows('client_installs')).toEqual([]);

  await recordClientInfo(userId);
  const installId = await getInstallId();
  expect(installId).toMatch(/^[\da-f]{8}-[\da-f]{4}-4[\da-f]{3}-[89ab][\da-f]{3}-[\da-f]{12}$/);
  expect(await takeRows('client_installs')).toMatchObject([
    {
      user_id: userId,
      install_id: installId,
      platform: 'android',
      update_channel: null,
      is_embedded_launch: true,
    },
  ]);

  await recordClientInfo(userId);
  expect(await takeRows('client_installs')).toEqual([]);
  await recordClientInfo(userId, { force: true });
  expect(await takeRows('client_installs')).toHaveLength(1);

  const now = Date.now();
  jest.spyOn(Date, 'now').mockReturnValue(now + 300_000);
  await recordClientInfo(userId);
  jest.restoreAllMocks();
  expect(await takeRows('client_installs')).toHaveLength(1);
});

test('usage is told once, and again when the report failed', async () => {
  await flushUsage();
  await signIn('maya@sentrova.test');
  await takeRows('client_usage');
  resetMeter();
  recordRequest('https://x/rest/v1/shifts', 100, 0);
  await flushUsage();
  expect(await takeRows('client_usage')).toEqual([]);

  recordRequest('https://x/rest/v1/shifts', 0, 900);
  recordRequest('https://x/storage/v1/object/photo', 10, 90);
  recordRequest('https://x/realtime/v1/websocket', 5, 50);
  await backend.fault({ kind: 'fail', path: 'record_client_usage' });
  await flushUsage();
  await flushUsage();
  expect(await takeRows('client_usage')).toMatchObject([
    { rest_bytes: expect.any(Number), storage_bytes: 100, other_bytes: 50, gps_sessions: [] },
  ]);

  await flushUsage();
  expect(await takeRows('client_usage')).toEqual([]);
});

test('a finished tracking session is told once, also after a report that failed, one that goes on each time as far as it has come', async () => {
  await getOwnSession();
  resetMeter();
  startSession('Balanced', START);
  recordFix();
  endSession(END);
  startSession('Balanced', END);
  recordFix();
  await backend.fault({ kind: 'fail', path: 'record_client_usage' });
  await flushUsage();
  await flushUsage();
  recordFix();
  await flushUsage();

  const sessions = (await takeRows('client_usage')).map(({ gps_sessions }) => gps_sessions as unknown[]);
  const open = { startedAt: END, endedAt: null, accuracy: 'Balanced' };
  expect(sessions.sort((a, b) => b.length - a.length)).toEqual([
    [
      { startedAt: START, endedAt: END, fixCount: 1, accuracy: 'Balanced' },
      { ...open, fixCount: 1 },
    ],
    [{ ...open, fixCount: 2 }],
  ]);
});
