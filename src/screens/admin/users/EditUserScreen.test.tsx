/** @jest-environment ./src/testing/withBackend.ts */
import { fireEvent, screen } from '@testing-library/react-native';

import { backend } from '@/testing/backend';
import { loseAnswer, loseSignalAfter } from '@/testing/lostAnswer';
import { openScreen } from '@/testing/openScreen';
import { press } from '@/testing/press';

test('an address that is set right again after a lost answer is stored', async () => {
  const people = () => backend.serviceClient().from('users').select().eq('first_name', 'Hana').single();
  const { data: hana } = await people().throwOnError();
  await openScreen('ruben@sentrova.test', 'EditUser', { userId: hana.bubble_user_id! });
  const type = async (email: string) => fireEvent.changeText(await screen.findByLabelText('E-mail'), email);
  await type('hana.typo@sentrova.test');
  const comeBack = loseSignalAfter('admin_update_user');
  fireEvent.press(screen.getByRole('button', { name: 'Save Changes' }));
  await screen.findByText(/Can.t reach the server/, {}, { timeout: 5_000 });
  press('OK');
  await type(hana.email!);
  comeBack();
  press('Save Changes');
  await screen.findByText('User details updated successfully.');
  expect((await people().throwOnError()).data.email).toBe(hana.email);
});

test('a corrected address is named as the one that counts, also when nobody has heard that it arrived', async () => {
  const ruben = await backend.signedIn('ruben@sentrova.test');
  const devon = { first_name: 'Devon', last_name: 'Hart', email: 'devon@elsewhere.test' };
  await ruben.functions.invoke('onboard-user', { body: devon });
  const { data } = await ruben.from('users').select('bubble_user_id').eq('email', devon.email).single();
  await openScreen('ruben@sentrova.test', 'EditUser', { userId: data!.bubble_user_id });
  await screen.findByText(/devon@elsewhere.test stops working/);
  fireEvent.changeText(screen.getByLabelText('E-mail'), 'devon@sentrova.test');
  loseAnswer('admin_update_user', 3);
  fireEvent.press(screen.getByRole('button', { name: 'Save Changes' }));
  await screen.findByText(/devon@sentrova.test stops working/, {}, { timeout: 10_000 });
});
