/** @jest-environment ./src/testing/withBackend.ts */
import AsyncStorage from '@react-native-async-storage/async-storage';
import { waitFor } from '@testing-library/react-native';

import { backend, signIn } from '@/testing/backend';

import { clinicalNotes, writeClinicalNotes } from './clinicalNotes';

test('notes whose answer got lost are stored as they were changed since, and leave the phone', async () => {
  jest.spyOn(console, 'warn').mockImplementation();
  const marcus = await signIn('marcus@sentrova.test');
  // Builds a new query on each call, so the checks read what the server holds at that moment.
  const running = () =>
    backend
      .serviceClient()
      .from('hviv_appointments')
      .select('id, notes')
      .eq('status', 'in_progress')
      .single();
  const { id } = (await running().throwOnError()).data!;
  const unsent = async () => (await AsyncStorage.getAllKeys()).filter((key) => key.includes('iv-notes'));
  const leave = clinicalNotes.follow(marcus);

  const answered = global.fetch;
  // The request reaches the server before the error is thrown, so the notes are stored although
  // the phone sees a failure.
  const lost = jest.spyOn(global, 'fetch').mockImplementation(async (...request) => {
    await answered(...request);
    throw new TypeError('Network request failed');
  });
  writeClinicalNotes(id, '500 ml given.', '');
  clinicalNotes.sendAll();
  await waitFor(() => expect(console.warn).toHaveBeenCalled());
  lost.mockRestore();
  expect((await running()).data!.notes).toBe('500 ml given.');

  // The stored text passed here is still the empty one, although the server already has the first
  // notes. The newer text must be accepted nevertheless.
  writeClinicalNotes(id, '250 ml given.', '');
  // Waits until the unsent text is on the phone, so that its removal later proves something.
  await waitFor(async () => expect(await unsent()).toHaveLength(1));
  clinicalNotes.sendAll();
  await waitFor(async () => expect((await running()).data!.notes).toBe('250 ml given.'));
  await waitFor(async () => expect(await unsent()).toEqual([]));

  // The writer's account is deactivated while more notes are being sent.
  writeClinicalNotes(id, '250 ml given. Calm.', '250 ml given.');
  clinicalNotes.sendAll();
  // Lets the sending begin before following ends. It must still finish and clear the phone's copy.
  await null;
  leave();
  await waitFor(async () => expect((await running()).data!.notes).toBe('250 ml given. Calm.'));
  await waitFor(async () => expect(await unsent()).toEqual([]));
});
