/** @jest-environment ./src/testing/withBackend.ts */
import { fireEvent, screen, waitFor } from '@testing-library/react-native';

import { navigationRef } from '@/services/navigation';
import { backend } from '@/testing/backend';
import { openScreen } from '@/testing/openScreen';
import { setShifts } from '@/testing/shifts';
import { press } from '@/testing/press';

const service = backend.serviceClient();
// Spies are undone after each test, so none outlives the test that set it.
afterEach(() => jest.restoreAllMocks());

// Runs the edit path against the test backend: the facility's own update succeeds while the
// venue's copy is made to fail.
test('a renamed tent keeps its older level, and stays renamed if its venue cannot keep it', async () => {
  await setShifts();
  await service.from('venues').insert({ bubble_id: 'hall', name: 'NY / Hall' }).throwOnError();
  // 'First aid' is not one of the levels that the screen itself offers, so this row checks that an
  // unlisted level survives an edit.
  const tent = { bubble_id: 'old', facility_name: 'Tent', event: 'fair', level: 'First aid' };
  await service.from('medical_facilities').insert(tent).throwOnError();
  // With this fault in place the venue save rejects, which is what brings up the 'Saved to event'
  // alert awaited below.
  await backend.fault({ kind: 'fail', path: 'venue_facility_templates' });
  const edit = () =>
    openScreen('sofia@sentrova.test', 'CreateFacility', {
      eventId: 'fair',
      fieldKey: 'event_settings_facility',
      venueBubbleId: 'hall',
      facility: { bubbleId: 'old', name: 'Tent', level: 'First aid' },
    });

  await edit();
  expect(screen.getByRole('radio', { name: 'First aid', checked: true })).toBeOnTheScreen();
  fireEvent.changeText(screen.getByLabelText('FACILITY NAME'), 'Tent 1');
  fireEvent.press(screen.getByRole('switch', { name: 'Save to venue' }));
  press('Save');
  await screen.findByText('Saved to event');
  await waitFor(() => expect(navigationRef.getCurrentRoute()).toMatchObject({ name: 'Blank' }));
  // The result travels as JSON in a route parameter whose name ends in the field key. The id is
  // still 'old', because an edit hands back the facility it changed.
  expect(JSON.parse(Object(navigationRef.getCurrentRoute()?.params)._edited_event_settings_facility)).toEqual(
    {
      id: 'old',
      label: 'Tent 1',
      level: 'First aid',
    },
  );
});
