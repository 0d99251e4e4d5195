/*
 * Renders PostSection with a fixed post and a different crew position for each case, then checks
 * the pill and the distance.
 */
import { screen } from '@testing-library/react-native';

import type { Coordinates } from '@/lib/places/coordinates';
import { renderInApp } from '@/testing/render';

import { PostSection } from './PostSection';

/**
 * Jest lets a mock factory use an outer variable only if its name starts with 'mock'.
 */
let mockPosition: Coordinates | null;
jest.mock('@/contexts/crew/ActiveAssignmentProvider', () => ({
  useActiveAssignment: () => ({ currentPost: 'Gate 4', postLocation: { lat: 40, lng: -74 } }),
}));
jest.mock('@/services/location/followPosition', () => ({
  followPosition: (tell: (position: Coordinates) => void) => {
    if (mockPosition) tell(mockPosition);
    return () => {};
  },
}));

// A thousandth of a degree of latitude is about 111 metres, or 365 feet, shown as 360.
test.each([
  ['is there', { lat: 40.001, lng: -74 }, 'On post', '360 ft away'],
  ['is on the way', { lat: 40.002, lng: -74 }, null, '730 ft away'],
  ['may be anywhere', null, 'On post', null],
])('a crew that %s', async (_, position, pill, distance) => {
  mockPosition = position;
  await renderInApp(<PostSection />);
  expect(screen.queryByText(/on post/i)?.props.children ?? null).toBe(pill);
  expect(screen.queryByText(/ away$/)?.props.children ?? null).toBe(distance);
});
