/** @jest-environment ./src/testing/withBackend.ts */
import { fireEvent, screen } from '@testing-library/react-native';

import { backend } from '@/testing/backend';
import { loseAnswer } from '@/testing/lostAnswer';
import { openScreen } from '@/testing/openScreen';

test('a corrected address is named as the one that counts, also when nobody has heard that it arrived', async () => {
  const ruben = await backend.signedIn('ruben@sentrova.test');
  const devon = { first_name: 'Devon', last_name: 'Hart', email: 'devon@elsewhere.test' };
  await ruben.functions.invoke('onboard-user', { body: devon });
  const { data } = await ruben.from('users').select('bubble_user_id').eq('email', devon.email).single();
  await openScreen('ruben@sentrova.test', 'EditUser', { userId: data!.bubble_user_id });
  await screen.findByText(/devon@elsewhere.test is locked out/);
  fireEvent.changeText(screen.getByLabelText('E-mail'), 'devon@sentrova.test');
  loseAnswer('admin_update_user', 3);
  fireEvent.press(screen.getByRole('button', { name: 'Save Changes' }));
  await screen.findByText(/devon@sentrova.test is locked out/, {}, { timeout: 10_000 });
});
