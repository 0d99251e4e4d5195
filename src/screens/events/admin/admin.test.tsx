/** @jest-environment ./src/testing/withBackend.ts */
import { fireEvent, screen } from '@testing-library/react-native';

import { backend } from '@/testing/backend';
import { openScreen } from '@/testing/openScreen';
import { setShifts } from '@/testing/shifts';
import { HANA, MAYA } from '@/testing/people';

import { groupShiftsByType } from './shiftGroups';

const MAYAS = 'maya@sentrova.test';
const SOFIAS = 'sofia@sentrova.test';

afterEach(() => jest.restoreAllMocks());

test('an event that is gone says so to everybody, and another only opens for those who run events', async () => {
  await setShifts();
  await openScreen(MAYAS, 'EventAdmin', { eventId: 'gone' });
  await screen.findByText('Event not found');
  await openScreen(MAYAS, 'EventAdmin', { eventId: 'fair' });
  await screen.findByText('Admin access required');
});

test('a full event reads full though a shift was cancelled, and shifts that fail to load are not none', async () => {
  await setShifts(
    { bubble_id: 'a', provider: MAYA },
    { bubble_id: 'b', provider: HANA },
    { bubble_id: 'c', status: 'Cancelled' },
  );
  await backend.fault({ kind: 'fail', path: 'scheduling_shifts', times: null });
  await openScreen(SOFIAS, 'EventAdmin', { eventId: 'fair' });
  await screen.findByRole('button', { name: 'Try again' });
  await backend.liftFaults();
  fireEvent.press(screen.getByRole('button', { name: 'Try again' }));
  await screen.findByText('2/2 filled');
});

test('shifts stand with others of their kind', () => {
  const shifts = ['Lifeguard', 'Lead', ' EMT ', '', 'Scribe', 'EMT'].map((shiftType) => ({ shiftType }));
  const groups = groupShiftsByType(shifts).map(({ label, shifts: some }) => [label, some.length]);
  expect(groups).toEqual([
    ['Operations & RIDARU', 2],
    ['EMT', 2],
    ['Other', 2],
  ]);
});
