/** @jest-environment ./src/testing/withBackend.ts */
import { generateQRData } from '@/lib/digitalId';
import * as config from '@/services/config';
import { loginWithEmail } from '@/services/signIn/legacySignIn';
import { getDataClient } from '@/services/supabaseData';
import { backend, signIn } from '@/testing/backend';

import { sendConnectionRequest } from '../digitalId';

import { findOrCreateDM } from './channels';
import {
  authorizeDMPair,
  clearAllAuthorizations,
  isDMAuthorized,
  isMeetingWanted,
  syncConnectionToSupabase,
  validateManualId,
  validateQRCode,
} from './connections';

interface Person {
  account: string;
  legacy: string;
}
const people: Record<string, Person> = {};

beforeAll(async () => {
  const { data } = await backend.serviceClient().from('chat_users').select('id, first_name, bubble_user_id');
  for (const { id, first_name, bubble_user_id } of data!) {
    people[(first_name as string).toLowerCase()] = { account: id, legacy: bubble_user_id };
  }
});
beforeEach(() => {
  jest.spyOn(console, 'log').mockImplementation();
});

const cardOf = ({ legacy, account }: Person) => ({ userId: legacy, accountId: account });
const isFree = (from: Person, to: Person) => isDMAuthorized(from.legacy, to.legacy, to.account);

test('two juniors write to each other once they have met, on any phone', async () => {
  const { maya, grace, hana, owen } = people as Record<'maya' | 'grace' | 'hana' | 'owen', Person>;
  await signIn('grace@sentrova.test');
  expect(await isFree(grace, hana)).toBe(false);
  const refusal = await findOrCreateDM(hana.account).catch((error: unknown) => error);
  expect(isMeetingWanted(refusal)).toBe(true);
  expect((await findOrCreateDM(owen.account)).threadId).toBeTruthy();

  // Without the legacy service, whoever scans a card is connected at once.
  const legacy = jest.replaceProperty(config, 'HAS_LEGACY_SERVICE', false);
  expect(await sendConnectionRequest('', grace.legacy, cardOf(hana))).toEqual({ isAccepted: true });
  legacy.restore();
  await syncConnectionToSupabase(hana.account, 'manual_id');
  await authorizeDMPair(grace.legacy, hana.legacy, 'qr_scan');
  expect(await isDMAuthorized(hana.legacy, grace.legacy)).toBe(true);
  await findOrCreateDM(hana.account);
  await clearAllAuthorizations();

  await signIn('hana@sentrova.test');
  expect(await isFree(hana, grace)).toBe(true);
  expect(await isFree(hana, maya)).toBe(false);
});

test('who takes messages from everybody is written to without a meeting', async () => {
  const { maya, hana } = people as Record<'maya' | 'hana', Person>;
  await signIn('hana@sentrova.test');
  await getDataClient()
    .rpc('update_my_notification_prefs', { p_prefs: { allow_unsolicited_dms: 'on' } })
    .throwOnError();
  await signIn('maya@sentrova.test');
  expect(await isFree(maya, hana)).toBe(true);
  expect((await findOrCreateDM(hana.account)).isNew).toBe(true);
});

test('a card and a typed number only stand for their owner', () => {
  const owner = '1700000000000x000000000000abcdef';
  const tell = (text: string) => validateQRCode(text, owner);
  expect(tell(generateQRData(owner, 0))).toEqual({ valid: true });
  expect([
    tell('https://halvoric.example'),
    tell('null'),
    tell('{"type":"patient","uid":"1"}'),
    tell('7'),
    tell('{"type":"halvoric_id","uid":""}'),
    tell(generateQRData(owner.toUpperCase())),
  ]).toEqual(
    [
      'Invalid QR code format',
      'Invalid QR code format',
      'Invalid QR code type',
      'Invalid QR code type',
      'QR code missing user ID',
      'QR code does not match the selected user',
    ].map((error) => ({ valid: false, error })),
  );
  expect([' 00ab cdef', '00ABCDEF', 'ABCDEF', ' ', ''].map((text) => validateManualId(text, owner))).toEqual([
    true,
    true,
    false,
    false,
    false,
  ]);
  expect(validateManualId('', '')).toBe(false);
});

test('whoever asks back to connect has accepted', async () => {
  const { maya, grace, nico } = people as Record<'maya' | 'grace' | 'nico', Person>;
  const tokenOf = async (name: string) =>
    (await loginWithEmail(`${name}@sentrova.test`, 'night-shift')).token;
  const [asGrace, asMaya] = [await tokenOf('grace'), await tokenOf('maya')];
  await expect(sendConnectionRequest('', grace.legacy, cardOf(maya))).rejects.toThrow(/token/);
  await expect(sendConnectionRequest(asGrace, grace.legacy, cardOf(nico))).rejects.toThrow(/isn't on staff/);
  await expect(sendConnectionRequest(await tokenOf('vera'), '', cardOf(maya))).rejects.toThrow(/not allowed/);

  await signIn('grace@sentrova.test');
  await sendConnectionRequest(asGrace, grace.legacy, cardOf(maya));
  await sendConnectionRequest(asGrace, grace.legacy, cardOf(maya));
  const { data: notices } = await backend
    .serviceClient()
    .from('app_notifications')
    .select('id')
    .eq('title', 'Connection request');
  expect(notices).toHaveLength(1);
  await expect(findOrCreateDM(maya.account)).rejects.toMatchObject({ code: '42501' });
  await sendConnectionRequest(asMaya, maya.legacy, cardOf(grace));
  expect((await findOrCreateDM(maya.account)).isNew).toBe(true);
});
