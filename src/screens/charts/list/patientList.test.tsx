/** @jest-environment ./src/testing/withBackend.ts */
import { fireEvent, screen, waitFor } from '@testing-library/react-native';

import { navigationRef } from '@/services/navigation';
import { backend } from '@/testing/backend';
import { openScreen } from '@/testing/openScreen';
import { OWEN } from '@/testing/people';
import { pressOnceThere as press } from '@/testing/press';

const service = backend.serviceClient();

async function openList(email: string): Promise<void> {
  const { data: jordan } = await service
    .from('charts')
    .select('reference_event')
    .eq('patient_record', 'Jordan Dale')
    .single()
    .throwOnError();
  await openScreen(email, 'PatientList', { eventId: jordan.reference_event!, eventName: 'The Game' });
  await screen.findByText('Jordan Dale');
}

const chart = (name: string) =>
  service.from('charts').select('id, patient_care_team').eq('patient_record', name).single().throwOnError();
const openTab = (name: string) => fireEvent.press(screen.getByRole('tab', { name }));

afterEach(() => backend.liftFaults());

test('a chart opens only once one has joined its care team', async () => {
  await openList('owen@sentrova.test');
  fireEvent.press(screen.getByText('Lena Ortiz'));
  await press('Cancel');
  expect((await chart('Lena Ortiz')).data.patient_care_team).not.toContain(OWEN);

  await backend.fault({ kind: 'fail', path: 'join_care_team', times: null });
  fireEvent.press(screen.getByText('Lena Ortiz'));
  await press('I Understand, Proceed');
  await screen.findByText('Failed on request');
  expect(navigationRef.getCurrentRoute()?.name).toBe('PatientList');

  await backend.liftFaults();
  await press('I Understand, Proceed');
  await waitFor(() => expect(navigationRef.getCurrentRoute()?.name).toBe('ChartDetail'));
  expect((await chart('Lena Ortiz')).data.patient_care_team).toContain(OWEN);
});

test.each([
  ['owen', 'checks charts, reads a closed one without joining', 'Chart completed'],
  ['maya', 'only treats patients, is asked about a closed one too', 'I Understand, Proceed'],
])('%s, who %s', async (name, _, shown) => {
  await openList(`${name}@sentrova.test`);
  openTab('Completed');
  const before = (await chart('Chris Yoon')).data;
  fireEvent.press(await screen.findByText('Chris Yoon'));
  await screen.findByText(shown);
  expect((await chart('Chris Yoon')).data).toEqual(before);
});

test('finds patients of every tab, and shows at once what changes elsewhere', async () => {
  await openList('owen@sentrova.test');
  expect(screen.queryByText('Theo Banks')).toBeNull();
  fireEvent.changeText(screen.getByLabelText('Search by name or complaint...'), ' HEADACHE ');
  expect(await screen.findByText('Theo Banks')).toBeOnTheScreen();
  expect(screen.queryByText('Jordan Dale')).toBeNull();

  await press('Filter by Tent');
  fireEvent.press(await screen.findByRole('radio', { name: 'Field Response' }));
  await screen.findByText('No patient in this tent matches “HEADACHE”.');
  await press('Search all tents');
  await screen.findByText('Theo Banks');
  await press('Clear search');

  await service.from('charts').update({ chief_complaint: 'Sunburn' }).eq('patient_record', 'Jordan Dale');
  await screen.findByText('Sunburn');
  await service.from('charts').update({ is_deleted: true }).eq('patient_record', 'Omar Haddad');
  openTab('All');
  await service.from('charts').update({ is_deleted: true }).eq('patient_record', 'Priya Raman');
  await waitFor(() => expect(screen.queryByText('Priya Raman')).not.toBeOnTheScreen());
  expect(screen.getByText('Deletion Pending')).toBeOnTheScreen();
});
