/** @jest-environment ./src/testing/withBackend.ts */
import { setUserToken } from '@/services/signIn/legacyAccess';
import { loginWithEmail } from '@/services/signIn/legacySignIn';
import { clearDataClient } from '@/services/supabaseData';
import { backend, signIn } from '@/testing/backend';
import { changeShift, historyOf, readShift, setShifts } from '@/testing/shifts';
import { HANA, MAYA, MILO } from '@/testing/people';

import { cancelShiftRequest, fetchMyPendingRequests, submitShiftRequest } from './requests';
import { fetchTradeBoard, offerShiftForTrade, withdrawTradeOffer } from './trades';

const hana = { userId: HANA, firstName: 'Hana' };
const coverage = { shiftId: 'a', requestType: 'coverage' } as const;

beforeEach(async () => {
  await backend.serviceClient().from('shift_trade_requests').delete().neq('bubble_id', '').throwOnError();
  await setShifts({ bubble_id: 'a', provider: MAYA }, { bubble_id: 'hers', provider: HANA, at: 60 });
  await signIn('maya@sentrova.test');
});

test('a shift is offered, asked for and taken off the board again', async () => {
  await offerShiftForTrade(MAYA, 'a', 'My sister marries');
  await expect(offerShiftForTrade(MAYA, 'hers')).rejects.toThrow('This shift is no longer yours.');
  expect(await fetchTradeBoard()).toEqual([]);

  await signIn('hana@sentrova.test');
  expect(await fetchTradeBoard()).toEqual([
    expect.objectContaining({
      shiftId: 'a',
      eventName: 'Autumn Fair',
      originalProviderName: 'Maya Torres',
      tradeNotes: 'My sister marries',
    }),
  ]);
  await submitShiftRequest(hana, { ...coverage, notes: 'Happy to' });
  // The phone got no answer and asks again.
  await submitShiftRequest(hana, coverage);
  const requests = await fetchMyPendingRequests(HANA);
  expect(requests).toEqual([
    expect.objectContaining({
      shiftId: 'a',
      originalProviderId: MAYA,
      shift: expect.objectContaining({ eventName: 'Autumn Fair' }),
    }),
  ]);
  const [request] = requests;
  await cancelShiftRequest(request!.requestId);
  await expect(cancelShiftRequest(request!.requestId)).rejects.toThrow('already been decided');
  await submitShiftRequest(hana, coverage);

  await signIn('maya@sentrova.test');
  await withdrawTradeOffer(MAYA, 'a');
  await signIn('hana@sentrova.test');
  expect(await fetchMyPendingRequests(HANA)).toEqual([]);
  await expect(submitShiftRequest(hana, coverage)).rejects.toThrow('This shift is no longer offered.');
});

test('nobody asks in the name of others, decides alone, or covers what overlaps their own shift', async () => {
  await offerShiftForTrade(MAYA, 'a');
  const client = await backend.signedIn('hana@sentrova.test');
  const row = { bubble_id: 'r', shift: 'a', requesting_provider: HANA, request_type: 'coverage' };
  const send = (fields: object) => client.from('shift_trade_requests').insert({ ...row, ...fields });
  expect((await send({ requesting_provider: MILO })).error?.code).toBe('42501');
  expect((await send({ status: 'approved' })).error?.code).toBe('42501');
  await send({}).throwOnError();
  const approval = client.from('shift_trade_requests').update({ status: 'approved' }).eq('bubble_id', 'r');
  expect((await approval).error?.code).toBe('42501');

  await changeShift('hers', { shift_start_date: (await readShift('a')).shift_start_date });
  expect((await send({ bubble_id: 'r2' })).error?.message).toMatch('overlaps with your shift at Autumn Fair');
});

test('who has no hosted session goes the legacy road, and hears what did not happen', async () => {
  await offerShiftForTrade(MAYA, 'a');
  await changeShift('hers', { provider: MILO });
  clearDataClient();
  const login = await loginWithEmail('milo@sentrova.test', 'night-shift');
  setUserToken(login.token);

  await submitShiftRequest(login, coverage);
  await submitShiftRequest(login, coverage);
  expect(await historyOf('a')).toEqual(['bid_placed']);
  const { data } = await backend.serviceClient().from('shift_trade_requests').select().single();
  expect(data).toMatchObject({ shift: 'a', requesting_provider: MILO, status: 'pending' });
  await cancelShiftRequest(data.id);
  await expect(cancelShiftRequest(data.id)).rejects.toThrow('This request has already been decided.');

  await offerShiftForTrade(MILO, 'hers', 'Ill');
  expect(await readShift('hers')).toMatchObject({ trade_requested: true, trade_notes: 'Ill' });
  await withdrawTradeOffer(MILO, 'hers');
  expect(await readShift('hers')).toMatchObject({ trade_requested: false });
  await expect(withdrawTradeOffer(MILO, 'a')).rejects.toThrow('This shift is no longer yours.');
});
