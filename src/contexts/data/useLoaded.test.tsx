/*
 * Checks that `useLoaded` loads its data again when the app becomes active after an hour, with the
 * clock and the app-state listeners in the test's hands.
 */
import { act, renderHook, waitFor } from '@testing-library/react-native';
import { AppState } from 'react-native';

import { forgetReads } from '@/services/data/reads';

import { useLoaded } from './useLoaded';

jest.mock('@react-navigation/native', () => ({
  ...jest.requireActual('@react-navigation/native'),
  useIsFocused: () => true,
}));

afterEach(forgetReads);

test('a phone that comes out of a pocket shows what is so now', async () => {
  const listen = jest.spyOn(AppState, 'addEventListener');
  const clock = jest.spyOn(Date, 'now');
  let pickup = '14:00';
  const read = { name: ['runs'] as const, load: async () => pickup };
  const { result } = renderHook(() => useLoaded(read));
  await waitFor(() => expect(result.current.data).toBe('14:00'));

  pickup = '16:00';
  // The argument still reads the real time; later calls get an hour more, far beyond the
  // `FRESH_FOR_MS` within which a return loads nothing.
  clock.mockReturnValue(Date.now() + 3_600_000);
  act(() => listen.mock.calls.forEach(([, listener]) => listener('active')));
  await waitFor(() => expect(result.current.data).toBe('16:00'));
});
