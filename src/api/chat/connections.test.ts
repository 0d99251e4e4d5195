/** @jest-environment ./src/testing/withBackend.ts */
import { generateQRData } from '../../lib/digitalId';
import { getDataClient } from '../../services/supabaseData';
import { backend, signIn } from '../../testing/backend';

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

const isFree = (from: Person, to: Person) => isDMAuthorized(from.legacy, to.legacy, to.account);

test('two juniors write to each other once they have met, on any phone', async () => {
  const { maya, grace, hana, owen } = people as Record<'maya' | 'grace' | 'hana' | 'owen', Person>;
  await signIn('maya@sentrova.test');
  expect(await isFree(maya, grace)).toBe(false);
  const refusal = await findOrCreateDM(grace.account).catch((error: unknown) => error);
  expect(isMeetingWanted(refusal)).toBe(true);
  expect((await findOrCreateDM(owen.account)).threadId).toBeTruthy();

  await syncConnectionToSupabase(grace.account, 'qr_scan');
  await syncConnectionToSupabase(grace.account, 'manual_id');
  await authorizeDMPair(maya.legacy, grace.legacy, 'qr_scan');
  expect(await isDMAuthorized(grace.legacy, maya.legacy)).toBe(true);
  await findOrCreateDM(grace.account);
  await clearAllAuthorizations();

  await signIn('grace@sentrova.test');
  expect(await isFree(grace, maya)).toBe(true);
  expect(await isFree(grace, hana)).toBe(false);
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
