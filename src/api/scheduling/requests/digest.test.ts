/** @jest-environment ./src/testing/withBackend.ts */
import { backend, signIn } from '@/testing/backend';
import { inHours } from '@/testing/inHours';
import { setShifts } from '@/testing/shifts';
import { publishShifts } from '@/api/shifts/publishing';

const service = backend.serviceClient();
const digest = async () => {
  await service.functions.invoke('open-shift-digest');
};
/**
 * Returns the titles of the digest notices that this person can read. Only those created after
 * `began` count, so notices from before this test file don't disturb the result.
 */
const newsOf = async (who: string) => {
  const client = await backend.signedIn(`${who}@sentrova.test`);
  const { data } = await client.from('app_notifications').select('title, data').gt('created_at', began);
  return data!.filter((row) => row.data?.type === 'shift_digest').map(({ title }) => title as string);
};

const began = new Date().toISOString();

test('whoever may work a published shift hears of it once, as they have chosen', async () => {
  // Only `a` should be news for Maya. She is busy during `b`, bids on `found`, which has the same
  // time as `alike`, and `silent` is published without notice.
  await setShifts(
    { bubble_id: 'a', status: 'Unpublished' },
    { bubble_id: 'b', status: 'Unpublished', at: 48 },
    { bubble_id: 'silent', status: 'Unpublished', at: 72 },
    { bubble_id: 'found', status: 'Unpublished', at: 96 },
    { bubble_id: 'alike', status: 'Unpublished', at: 96 },
  );
  const hana = await backend.signedIn('hana@sentrova.test');
  await hana.rpc('update_my_notification_prefs', { p_prefs: { open_shift_alerts: 'off' } }).throwOnError();
  const { data: me } = await service
    .from('users')
    .select('id')
    .eq('email', 'maya@sentrova.test')
    .single()
    .throwOnError();
  // The block runs from hour 47 to hour 50, around the start of `b` at 48.
  const busy = { user_id: me.id, starts_at: inHours(47), ends_at: inHours(50) };
  await service.from('availability_blocks').insert(busy).throwOnError();

  await signIn('sofia@sentrova.test');
  expect(await publishShifts(['a', 'b', 'found', 'alike'])).toMatchObject({
    success: true,
    openIds: ['a', 'b', 'found', 'alike'],
  });
  const { data: found } = await service
    .from('shifts')
    .select('id')
    .eq('bubble_id', 'found')
    .single()
    .throwOnError();
  const maya = await backend.signedIn('maya@sentrova.test');
  // The bid comes before the first digest, so the digest already has to take it into account.
  await maya.rpc('express_interest_group', { p_shift_ids: [found.id] }).throwOnError();
  await publishShifts(['silent'], { notify: false });
  await digest();
  // The second run must add nothing, which is why a single title is expected for Maya.
  await digest();
  expect(await newsOf('maya')).toEqual(['New open shift']);
  expect(await newsOf('hana')).toEqual([]);

  // Turning the alerts on afterwards brings no news of shifts that were published while they were
  // off.
  await hana.rpc('update_my_notification_prefs', { p_prefs: { open_shift_alerts: 'hourly_digest' } });
  await digest();
  expect(await newsOf('hana')).toEqual([]);
});
