/** @jest-environment ./src/testing/withBackend.ts */
import AsyncStorage from '@react-native-async-storage/async-storage';

import { backend } from '../testing/backend';

import { filterEntries, groupByVersion, type ChangelogEntry } from './changelog';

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

test('notes are found by any of their words and stand under their version', () => {
  const note = (version: string, date: string, more: Partial<ChangelogEntry> = {}): ChangelogEntry => ({
    ...{ id: date, version, date, category: 'feature', title: 'New', description: '', tags: [] },
    ...more,
  });
  const notes = [
    note('C', '2026-02-01', { tags: ['hotfix'] }),
    note('A', '2026-03-01', { category: 'bugfix', title: 'Fix for sign-in' }),
    note('B', '2026-03-10', { description: 'Fixed' }),
    note('A', '2026-03-10'),
  ];
  expect(groupByVersion(notes).map(({ version, date, entries }) => [version, date, entries.length])).toEqual([
    ['A', '2026-03-10', 2],
    ['B', '2026-03-10', 1],
    ['C', '2026-02-01', 1],
  ]);
  const versions = (filter: object) => filterEntries(notes, filter).map(({ version }) => version);
  expect(versions({ searchTerm: ' FIX ' })).toEqual(['C', 'A', 'B']);
  expect(versions({ category: 'bugfix', searchTerm: ' ' })).toEqual(['A']);
  expect(versions({ category: 'all', version: 'A' })).toEqual(['A', 'A']);
});
