/** @jest-environment ./src/testing/withBackend.ts */
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';

import { navigationRef } from '@/services/navigation';
import { pickMedia } from '@/services/pictures/pickMedia';
import type { FileRequest } from '@/services/pictures/uploadFile';
import { backend } from '@/testing/backend';
import { chartIdOf } from '@/testing/charts';
import { loseAnswer } from '@/testing/lostAnswer';
import { openScreen } from '@/testing/openScreen';
import { MAYA } from '@/testing/people';
import { pressOnceThere as press } from '@/testing/press';

jest.mock('@/services/pictures/pickMedia');
jest.mock('@/services/pictures/preparePicture', () => ({
  preparePicture: async (picture: object) => picture,
}));
jest.mock('@/services/pictures/sendFile', () => ({
  async sendFile({ url, uri, headers }: FileRequest) {
    const response = await fetch(url, { method: 'POST', headers, body: uri });
    return { status: response.status, body: await response.text() };
  },
}));

const TRUCK = '8f000000-0000-4000-8000-000000000002';
afterEach(() => jest.restoreAllMocks());

test('a paper whose photo is changed after a lost answer is another one, with the new photo', async () => {
  await openScreen('uma@sentrova.test', 'VehicleRecordUpload', { vehicleId: TRUCK });
  const attach = async (button: string, uri: string) => {
    jest.mocked(pickMedia).mockResolvedValue([{ uri, name: 'paper.jpg', mimeType: 'image/jpeg' }]);
    await press(button);
    await screen.findByRole('button', { name: 'Change photo' });
  };
  fireEvent.changeText(await screen.findByLabelText('Title'), 'Brake repair');
  await attach('Attach photo', 'file:///wrong');
  loseAnswer('vehicle_maintenance_records', 3);
  await press('Save record');
  await press('OK');
  await attach('Change photo', 'file:///right');
  await press('Save record');
  await press('Add another');

  const service = backend.serviceClient();
  await waitFor(async () => {
    const papers = service.from('vehicle_maintenance_records').select('document_path');
    const { data } = await papers.eq('title', 'Brake repair').order('created_at').throwOnError();
    const { data: file } = await service.storage.from('vehicle-records').download(data.at(-1)!.document_path);
    expect(await file!.text()).toBe('file:///right');
  });
});

test('a patient’s short chart that opens over another one takes none of its notes, and a baby of ".5" is a minor', async () => {
  const charts = () => backend.serviceClient().from('charts');
  const [first, second] = [await chartIdOf(backend, 'Marcus Feld'), await chartIdOf(backend, 'Priya Raman')];
  await charts().update({ treatment_notes: null, patient_dob: null }).eq('id', second).throwOnError();
  const call = { eventId: 'e', incidentId: 'i', unitIdSearchable: 'CART 3', userId: MAYA };
  const last = async (name: string | RegExp) =>
    fireEvent.press((await screen.findAllByRole('button', { name })).at(-1)!);
  await openScreen('maya@sentrova.test', 'FieldChart', { ...call, chartId: first });
  await last(/^Treatment Notes/);
  fireEvent.changeText(await screen.findByLabelText('Treatment Notes'), 'Two splints');
  await last('Save');
  await screen.findByText('Two splints');

  act(() => navigationRef.navigate('FieldChart', { ...call, chartId: second }));
  await screen.findByText('Priya Raman');
  await last(/^Age/);
  fireEvent.changeText(await screen.findByLabelText('Age'), '.5');
  await last('Save');
  await last('Update');
  await waitFor(() => expect(navigationRef.getCurrentRoute()?.params).toMatchObject({ chartId: first }));
  expect(screen.getByText('Two splints')).toBeOnTheScreen();
  const { data } = await charts().select('patient_age, minor, treatment_notes').eq('id', second).single();
  expect(data).toEqual({ patient_age: '0', minor: true, treatment_notes: null });
});

test('who stands at the queue of an event that is over goes on to the one that runs', async () => {
  const events = backend.serviceClient().from('events').select('bubble_id');
  const past = await events.lt('end_date', new Date().toISOString()).limit(1).single().throwOnError();
  const queue = { eventId: past.data.bubble_id, eventName: 'Yesterday' };
  await openScreen('dario@sentrova.test', 'OpsTaskQueue', queue);
  await screen.findByText('No tasks yet');
  await press(/^Event/);
  fireEvent.press(await screen.findByRole('radio', { name: /^Ironbridge Tip-Off Classic/ }));
  await screen.findByText('Restock: Medical Aid Station');
});

test('an errand is due by the right clock, and goes with its event', async () => {
  const MINUTE_MS = 60_000;
  const service = backend.serviceClient();
  const eventId = 'short_fair';
  const days = { start_date: new Date().toISOString(), end_date: new Date(Date.now() + 1e7).toISOString() };
  await service
    .from('events')
    .insert({ bubble_id: eventId, event_name: 'Short Fair', ...days })
    .throwOnError();
  const deadline = new Date(Date.now() + 10 * MINUTE_MS).toISOString();
  await service
    .from('ops_tasks')
    .insert({ event_id: eventId, task_type: 'other', title: 'Ice', deadline })
    .throwOnError();

  const rightNow = Date.now.bind(Date);
  jest.spyOn(Date, 'now').mockImplementation(() => rightNow() + 20 * MINUTE_MS);
  await openScreen('dario@sentrova.test', 'OpsTaskQueue', { eventId, eventName: 'Short Fair' });
  await screen.findByText(/^Due /);
  expect(screen.queryByText(/^Overdue/)).toBeNull();

  await service.from('events').delete().eq('bubble_id', eventId).throwOnError();
  await screen.findByText('This event no longer exists');
  await press('Choose Another');
  await press('Ironbridge Tip-Off Classic');
  await screen.findByText('Shuttle: Gate 3 → Dock 3');
});
