/** @jest-environment ./src/testing/withBackend.ts */
import { fireEvent, screen } from '@testing-library/react-native';

import { backend } from '@/testing/backend';
import { inHours } from '@/testing/inHours';
import { loseAnswer } from '@/testing/lostAnswer';
import { openScreen } from '@/testing/openScreen';
import { pressOnceThere as press } from '@/testing/press';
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

test('copies that a colleague has deleted come back only as others', async () => {
  await setShifts({ bubble_id: 'a' });
  const service = backend.serviceClient();
  const event = { time_zone: 'UTC', start_date: inHours(0), end_date: inHours(100) };
  await service.from('events').update(event).eq('bubble_id', 'fair').throwOnError();
  const copies = () => service.from('shifts').delete().like('bubble_id', 'mob_%').select().throwOnError();
  await openScreen(SOFIAS, 'EventAdmin', { eventId: 'fair' });
  await screen.findByText('0/1 filled · 1 open');
  await press('Select');
  await press('Select all open');
  const duplicate = async () => {
    await press('Duplicate');
    await screen.findByText('Create 1 new draft shift for the next day?');
    fireEvent.press(screen.getAllByRole('button', { name: 'Duplicate' }).at(-1)!);
  };
  loseAnswer('shifts', 3);
  await duplicate();
  await press('OK');
  expect((await copies()).data).toHaveLength(1);
  await duplicate();
  await screen.findByText(/somebody has since deleted it/);
  await press('OK');
  expect((await copies()).data).toEqual([]);
  await duplicate();
  await press('Add another');
  await screen.findByText('1 draft shift created for the next day.');
  expect((await copies()).data).toHaveLength(1);
});

test('whoever publishes several drafts learns which of them have begun without anybody', async () => {
  const draft = { status: 'Unpublished', at: -1 };
  await setShifts(
    { bubble_id: 'a', ...draft },
    { bubble_id: 'b', ...draft },
    { bubble_id: 'c', ...draft, provider: MAYA },
  );
  await openScreen(SOFIAS, 'EventAdmin', { eventId: 'fair' });
  await screen.findByText('Maya Torres');
  await press('Select');
  // If the bar came only with the first choice, it would come between the finger and the next shift.
  expect(screen.getByRole('button', { name: 'Publish' })).toBeDisabled();
  await press('Select all unpublished');
  await press('Publish');
  await screen.findByText(
    "3 shifts published. 2 of 3 have begun, so they aren't offered to providers. Assign somebody to them, or let them start later.",
  );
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
