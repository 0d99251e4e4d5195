/** @jest-environment ./src/testing/withBackend.ts */
import { fireEvent, screen, waitFor } from '@testing-library/react-native';

import { backend } from '@/testing/backend';
import { openScreen } from '@/testing/openScreen';
import { press, pressOnceThere } from '@/testing/press';

const groups = () => backend.serviceClient().from('admin_groups');
const isTexting = async (slug: string) =>
  (await groups().select('sms_active').eq('slug', slug).single().throwOnError()).data.sms_active as boolean;

async function openGroup(email: string, slug: string) {
  const { data } = await groups().select('id, name').eq('slug', slug).single().throwOnError();
  await openScreen(email, 'AdminGroupDetail', { groupId: data.id, groupName: data.name });
  return screen.findByRole('switch', { name: 'SMS Channel' });
}

test('whoever would take away their own right to manage groups is asked first', async () => {
  const warning = /To undo it, ask an executive/;
  const texting = await openGroup('sofia@sentrova.test', 'sch');
  await pressOnceThere('Remove Sofia Marsh');
  await screen.findByText(warning);
  press('Cancel');
  await pressOnceThere('Remove Ada Novak');
  await screen.findByText('Remove Ada Novak from this group?');
  press('Cancel');
  fireEvent.press(texting);
  await screen.findByText(warning);
  expect(await isTexting('sch')).toBe(true);
  press('Turn off');
  await waitFor(async () => expect(await isTexting('sch')).toBe(false));
  screen.unmount();

  // An executive can turn the group's texts on again, and isn't warned when turning them off.
  for (const isOn of [true, false]) {
    fireEvent.press(await openGroup('ada@sentrova.test', 'sch'));
    await waitFor(async () => expect(await isTexting('sch')).toBe(isOn));
    screen.unmount();
  }
});
