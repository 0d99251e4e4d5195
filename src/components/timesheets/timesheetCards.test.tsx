/*
 * Checks the texts of timesheet entries and weeks, then two components that are pressed as a
 * screen reader would name them. One shift entry serves as the base, and the cases about entries
 * spread their changes over it.
 */
import { fireEvent, screen } from '@testing-library/react-native';

import type { Timesheet } from '@/api/timesheets/timesheet';
import { renderInApp } from '@/testing/render';

import { entryNotes, entryTimes } from './entryTexts';
import { ProviderStackCard } from './ProviderStackCard';
import { WeekPickerSheet } from './WeekPickerSheet';
import { weekTitle } from './WeekStrip';

const ENTRY = {
  id: '1',
  type: 'shift',
  task: 'Night shift\nGate 4',
  status: 'Pending',
  timeStart: '2026-03-03T03:00:00Z',
  timeEnd: '2026-03-03T11:00:00Z',
  timesheetDate: '2026-03-03T03:00:00Z',
  eventTimeZone: 'America/New_York',
  durationSeconds: 8 * 3600,
  category: null,
  flags: [] as string[],
} as Timesheet;

/**
 * Three bracketed parts, of which only the first and last begin with a reason that entryNotes
 * looks for. The flags merely decide whether reasons show at all, so 'late_check_in' alone brings
 * out the early check-out too.
 */
const LATE = '[Late check-in: bus] told the lead [Moved: tent 2] [Early check-out: rain]';

test.each<[string, Partial<Timesheet>, string]>([
  ['a shift on schedule keeps its notes to itself', { notes: LATE }, ''],
  [
    'only the reasons show',
    { notes: LATE, flags: ['late_check_in'] },
    'Late check-in: bus · Early check-out: rain',
  ],
  ['notes without a reason show whole', { notes: 'Bus', flags: ['late_check_in'] }, 'Bus'],
  ['office work shows its notes', { notes: LATE, type: 'admin' }, LATE],
])('notes: %s', (_, changes, shown) => expect(entryNotes({ ...ENTRY, ...changes })).toBe(shown));

test('times are those of the event, with the zone', () => {
  // New York is five hours behind UTC in March before the clocks change, so 03:00Z is 22:00 of the
  // evening before.
  expect(entryTimes(ENTRY)).toBe('22:00 – 06:00 EST');
  expect(entryTimes({ ...ENTRY, timeEnd: null })).toBe('22:00 EST');
  // The clocks go back between these two times: 03:00Z is 20:00 at UTC-7, and 12:00Z is 04:00 at
  // UTC-8. Each end must therefore name its own zone.
  const whenClocksChange = { timeStart: '2026-11-01T03:00:00Z', timeEnd: '2026-11-01T12:00:00Z' };
  expect(entryTimes({ ...ENTRY, ...whenClocksChange, eventTimeZone: 'America/Los_Angeles' })).toBe(
    '20:00 PDT – 04:00 PST',
  );
});

test.each([
  [new Date(2025, 2, 3), 'Mar 3 – 9'],
  [new Date(2025, 11, 29), 'Dec 29 – Jan 4'],
])('the title of a week', (monday, title) => expect(weekTitle(monday)).toBe(title));

test("a provider's entries open below how many there are of each status", async () => {
  const entries = ['Approved', 'Pending', 'Odd', 'Rejected', 'Pending'].map((status, index) => ({
    ...ENTRY,
    id: String(index),
    status,
  }));
  const onEntryPress = jest.fn();
  await renderInApp(
    <ProviderStackCard
      provider={{ name: 'ana maria lopez', role: null, photoUrl: null, bubbleId: 'a', authUserId: null }}
      entries={entries}
      totalSeconds={3600}
      onEntryPress={onEntryPress}
    />,
  );
  // The counts don't follow the order of the entries, where Approved comes first, and a status
  // that the app doesn't know still counts, at the end.
  const card = 'ana maria lopez, 5 entries, 1h. 2 Pending, 1 Rejected, 1 Approved, 1 Odd';
  expect(screen.getByText('AM', { includeHiddenElements: true })).toBeTruthy();
  fireEvent.press(screen.getByRole('button', { name: card }));
  // All five entries have the same title, from the first line of their task, so the index tells
  // them apart: the fourth button must hand over the entry with id 3.
  fireEvent.press(screen.getAllByRole('button', { name: 'View Night shift timesheet' })[3]!);
  expect(onEntryPress).toHaveBeenCalledWith(entries[3]);
});

test('a week across two months can be chosen in either, and reports its Monday', async () => {
  const onSelectWeek = jest.fn();
  await renderInApp(
    <WeekPickerSheet
      visible
      currentWeekStart={new Date(2026, 0, 12)}
      daySummary={[]}
      onSelectWeek={onSelectWeek}
      onClose={() => {}}
    />,
  );
  const press = (role: 'radio' | 'button', name: string) => fireEvent.press(screen.getByRole(role, { name }));
  press('radio', 'Dec 29 – Jan 4');
  press('button', 'Previous month');
  expect(screen.getByText('December 2025')).toBeTruthy();
  // The week holds days of both months, so the choice made in January has to survive the move to
  // December.
  expect(screen.getByRole('radio', { name: 'Dec 29 – Jan 4', checked: true })).toBeTruthy();
  press('button', 'View selected week');
  expect(onSelectWeek).toHaveBeenCalledWith(new Date(2025, 11, 29));
});
