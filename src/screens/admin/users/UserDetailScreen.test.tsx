/** @jest-environment ./src/testing/withBackend.ts */
import { screen } from '@testing-library/react-native';

import { backend } from '@/testing/backend';
import { openScreen } from '@/testing/openScreen';
import { pressOnceThere } from '@/testing/press';

test('whoever may move a sign-in can do so after somebody who may not has corrected the address', async () => {
  const [wrong, right] = ['dveon@sentrova.test', 'devon.page@sentrova.test'];
  const ruben = await backend.signedIn('ruben@sentrova.test');
  await ruben.functions.invoke('onboard-user', {
    body: { first_name: 'Devon', last_name: 'Page', email: wrong },
  });
  const account = async () =>
    (await ruben.from('users').select().eq('last_name', 'Page').single().throwOnError()).data;
  const userId = (await account()).bubble_user_id;
  const service = backend.serviceClient();
  await service.from('users').update({ p_tech_support: true }).eq('bubble_user_id', userId).throwOnError();
  const correction = { p_target_bubble_id: userId, p_updates: { email: right } };
  for (let times = 0; times < 2; times++) await ruben.rpc('admin_update_user', correction).throwOnError();
  expect(await account()).toMatchObject({ email: right, sign_in_email: wrong });

  await openScreen('ada@sentrova.test', 'EditUser', { userId });
  await screen.findByText(/They still sign in with dveon@sentrova.test\. .*“Send Password Reset”/);
  screen.unmount();
  await openScreen('ada@sentrova.test', 'UserDetail', { userId });
  await pressOnceThere('Send Password Reset');
  await screen.findByText(/to devon.page@sentrova.test\? dveon@sentrova.test will no longer work/);
  await pressOnceThere('Send');
  await screen.findByText('Password reset email sent to devon.page@sentrova.test.');
  expect(await account()).toMatchObject({ email: right, sign_in_email: right });
});
