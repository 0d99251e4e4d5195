import { screen } from '@testing-library/react-native';

import { renderInApp } from '@/testing/render';

import { ShiftCard } from './ShiftCard';

test.each([
  ['in the place of a missing venue', null],
  ['beside the venue', 'NY / Ironbridge Arena'],
])('the tent of an open shift is named once, %s', async (_, venueName) => {
  await renderInApp(
    <ShiftCard
      variant="provider"
      eventName="Harbor Lights"
      venueName={venueName}
      facilityName="Main tent"
      assignedFacility="Main tent"
      onPickInterest={jest.fn()}
      onRequestDecline={jest.fn()}
    />,
  );
  expect(screen.getAllByText('Main tent')).toHaveLength(1);
});

test('of an event with several tents, each gap says where it is', async () => {
  await renderInApp(<ShiftCard variant="admin" hideBorder isOpen facilityName="South Tent" />);
  expect(screen.getByText('Open shift · South Tent')).toBeOnTheScreen();
});
