/** @jest-environment ./src/testing/withBackend.ts */
import { backend, signIn } from '../testing/backend';

import { filterEntries, groupByVersion, releaseNotes, type ChangelogEntry } from './changelog';

test('phones get the notes that are for them, the newest first', async () => {
  // `load` asks only for the platforms "mobile" and "both", so this row must not show up among the
  // versions expected below.
  await backend
    .serviceClient()
    .from('changelog')
    .insert({ platform: 'web', category: 'feature', title: 'For the office', description: 'Not for phones' });
  await signIn('maya@sentrova.test');
  const notes = await releaseNotes.load();
  // The whole list is compared, so an extra note fails here just as a wrong order does.
  expect(notes.map(({ version }) => version)).toEqual(['1.0.0', '0.9.0']);
  expect(notes[0]).toMatchObject({
    title: 'Make the app yours',
    date: expect.stringMatching(/^\d{4}-\d\d-\d\d$/),
  });
});

test('notes are found by any of their words and stand under their version', () => {
  // The id is the date, so two of the notes below share one. That does no harm: neither function
  // under test looks at ids.
  const note = (version: string, date: string, more: Partial<ChangelogEntry> = {}): ChangelogEntry => ({
    ...{ id: date, version, date, category: 'feature', title: 'New', description: '', tags: [] },
    ...more,
  });
  // The oldest note stands first, and so does the older one of version A, so the expected order
  // can't come from the input alone.
  const notes = [
    note('C', '2026-02-01', { tags: ['hotfix'] }),
    note('A', '2026-03-01', { category: 'bugfix', title: 'Fix for sign-in' }),
    note('B', '2026-03-10', { description: 'Fixed' }),
    note('A', '2026-03-10'),
  ];
  // A and B tie on 2026-03-10. Sorting is stable, so A stays ahead because it turned up first.
  expect(groupByVersion(notes).map(({ version, date, entries }) => [version, date, entries.length])).toEqual([
    ['A', '2026-03-10', 2],
    ['B', '2026-03-10', 1],
    ['C', '2026-02-01', 1],
  ]);
  const versions = (filter: object) => filterEntries(notes, filter).map(({ version }) => version);
  // Trimmed and in lower case, the term is "fix". It is found in the tag "hotfix", the title "Fix
  // for sign-in" and the description "Fixed", but not in the last note.
  expect(versions({ searchTerm: ' FIX ' })).toEqual(['C', 'A', 'B']);
  // A blank term is trimmed to nothing, which every title contains, so the category alone decides.
  expect(versions({ category: 'bugfix', searchTerm: ' ' })).toEqual(['A']);
  expect(versions({ category: 'all', version: 'A' })).toEqual(['A', 'A']);
});
