/** @jest-environment ./src/testing/withBackend.ts */
import { act, screen, waitFor } from '@testing-library/react-native';

import { navigationRef } from '@/services/navigation';
import { backend } from '@/testing/backend';
import { openScreen } from '@/testing/openScreen';
import { pressOnceThere as press } from '@/testing/press';
import { changeShift, setShifts } from '@/testing/shifts';

import { locationPicker } from './pickers';

const service = backend.serviceClient();

test('whoever moves a venue to another time zone reads which events begin at another hour there', async () => {
  await setShifts({ bubble_id: 'a' });
  const venue = {
    bubble_id: 'pier',
    name: 'The Pier',
    state: 'NY',
    city: 'Albany',
    time_zone: 'America/New_York',
  };
  await service.from('venues').upsert(venue, { onConflict: 'bubble_id' }).throwOnError();
  const [start, end] = ['2031-07-04T04:00:00Z', '2031-07-04T12:00:00Z'];
  const event = { venue: 'pier', start_date: start, end_date: end };
  await service.from('events').update(event).eq('bubble_id', 'fair').throwOnError();
  await changeShift('a', { shift_start_date: start, shift_end_date: end });

  await openScreen('sofia@sentrova.test', 'VenueEdit', { venueId: 'pier' });
  await press(/^Location/);
  await waitFor(() => expect(navigationRef.getCurrentRoute()?.name).toBe('LocationPicker'));
  const place = {
    primary: '1 Lake Street',
    streetAddress: '1 Lake Street',
    city: 'Chicago',
    stateAbbreviation: 'IL',
  };
  const rest = {
    id: 'x',
    secondary: '',
    placeName: '1 Lake Street, Chicago',
    stateName: 'Illinois',
    country: 'US',
  };
  locationPicker.slot.set({
    fieldKey: 'location',
    value: locationPicker.write({ ...place, ...rest, zipCode: '', longitude: -87.6, latitude: 41.9 }),
  });
  act(() => navigationRef.goBack());
  await press('Save Changes');
  await screen.findByText('Check the times');
  screen.getByText(/Autumn Fair: now Thu, Jul 3, 23:00 – 07:00 CDT, not Fri, Jul 4, 00:00 – 08:00 EDT/);
});

test('whoever looks for an address where the firm has no service for that is told so', async () => {
  const sentence = 'Addresses can’t be looked up on this server.';
  await backend.fault({
    kind: 'refuse',
    path: 'mapbox-geocode',
    status: 501,
    times: null,
    body: { error: sentence },
  });
  await openScreen('sofia@sentrova.test', 'LocationPicker', { fieldKey: 'location', initialQuery: 'pier' });
  await screen.findByText(sentence);
  await backend.liftFaults();
});
