/** @jest-environment ./src/testing/withBackend.ts */
import AsyncStorage from '@react-native-async-storage/async-storage';

import { backend } from '../testing/backend';

/** As after a new start of the app. */
async function readNewest() {
  jest.resetModules();
  jest.doMock('@react-native-async-storage/async-storage', () => AsyncStorage);
  const { signIn } = await import('../testing/backend');
  await signIn('maya@sentrova.test');
  const { getOtaReleaseNotes } = await import('./changelog');
  return getOtaReleaseNotes();
}

test('shows the newest note for phones, also without a connection', async () => {
  const warn = jest.spyOn(console, 'warn').mockImplementation();
  await backend
    .serviceClient()
    .from('changelog')
    .insert({ platform: 'web', category: 'feature', title: 'For the office', description: 'Not for phones' });
  const newest = { title: 'Make the app yours', category: 'feature', version: '1.0.0' };
  expect(await readNewest()).toMatchObject({ ...newest, date: expect.stringMatching(/^\d{4}-\d\d-\d\d$/) });

  await backend.fault({ kind: 'refuse', path: '/rest/v1/changelog' });
  expect(await readNewest()).toMatchObject(newest);
  expect(warn).toHaveBeenCalledWith('[Changelog] Refresh failed:', expect.any(String));
});
