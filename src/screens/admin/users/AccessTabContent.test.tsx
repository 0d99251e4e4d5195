/** @jest-environment ./src/testing/withBackend.ts */
import { fireEvent, screen } from '@testing-library/react-native';

import { backend } from '@/testing/backend';
import { openScreen } from '@/testing/openScreen';

test.each([
  ['elena', 'ada', /access level is above yours, so you can't change their access/, true],
  ['marcus', 'marcus', /You can't change your own access/, false],
])('what %s may not change of %s is locked, and says why', async (editor, person, reason, seesAudit) => {
  const { data } = await backend
    .serviceClient()
    .from('users')
    .select('bubble_user_id')
    .eq('email', `${person}@sentrova.test`)
    .single()
    .throwOnError();
  await openScreen(`${editor}@sentrova.test`, 'EditUser', { userId: data.bubble_user_id! });
  fireEvent.press(await screen.findByRole('tab', { name: 'Access' }));
  expect(await screen.findByRole('button', { name: /^Access Level/ })).toBeDisabled();
  if (seesAudit) expect(await screen.findByRole('switch', { name: 'Audit Review' })).toBeDisabled();
  expect(screen.getAllByText(reason)).toHaveLength(1);
});
