/*
 * Checks which buttons the dock offers and when they may be pressed. The hooks around it are
 * replaced by mocks that read `mockStatus` and `mockProfile` on each call, so a test changes these
 * and renders again to play a colleague's step or another crew member. `mockStep` records the
 * status that the dock asks for.
 */
import { act, fireEvent, screen } from '@testing-library/react-native';

import type { ActiveIncident } from '@/api/dispatch/activeIncident';
import { renderInApp } from '@/testing/render';

import { PatientChartButton } from '../patient/PatientChartButton';
import { StatusDock } from './StatusDock';

/**
 * Jest lifts `jest.mock` above the other code and lets a factory use outer variables only when
 * their names begin with "mock".
 */
const mockStep = jest.fn(async (_status: string) => ({ ok: true }));
let mockStatus = 'Transporting';
jest.mock('@/contexts/crew/ActiveAssignmentProvider', () => ({
  useActiveAssignment: () => ({
    unitStatus: mockStatus,
    unitIdSearchable: 'CART 9',
    isUpdatingStatus: false,
    updateUnitStatus: mockStep,
  }),
}));
const mockProfile = { charting: true };
jest.mock('@/contexts/session/AuthProvider', () => ({ useAuth: () => ({ userProfile: mockProfile }) }));
jest.mock('@/contexts/data/useLoaded', () => ({ useLoaded: () => ({}) }));
jest.mock('@react-navigation/native', () => ({
  ...jest.requireActual<object>('@react-navigation/native'),
  useNavigation: () => ({}),
}));
jest.mock('../patient/useShowCode', () => ({ useShowCode: () => ({ step: 'idle' }) }));
jest.mock('@/services/device/feel', () => ({ feel: () => {} }));

test('a finger on its way to the step that a colleague has just made doesn’t make the next one', async () => {
  const dock = () => <StatusDock leaveFor={() => {}} />;
  const { rerender } = await renderInApp(dock());
  jest.useFakeTimers();
  // Holds just enough of a touch event for the responder handlers to run outside a device.
  const touch = { nativeEvent: { timestamp: 0 }, persist() {}, currentTarget: { measure() {} } };
  act(() => screen.getByRole('button', { name: 'Arrival' }).props.onResponderGrant(touch));
  // The status changes while the finger is down on "Arrival", so the button under it becomes
  // "Available".
  mockStatus = 'Arrival';
  rerender(dock());
  const next = screen.getByRole('button', { name: 'Available' });
  act(() => next.props.onResponderRelease(touch));
  // At 900 ms the dock's wait of 1,000 ms still runs, so neither the release nor a new press may
  // count. The 100 ms below complete it.
  act(() => jest.advanceTimersByTime(900));
  fireEvent.press(next);
  expect(mockStep).not.toHaveBeenCalled();

  act(() => jest.advanceTimersByTime(100));
  fireEvent.press(next);
  expect(mockStep.mock.calls).toEqual([['Available']]);
});

test.each([
  [true, ['Start Chart', 'Available', 'Show QR']],
  [false, ['Available']],
])('at the tent, a crew member whose right to chart is %s has the buttons %j', async (charting, buttons) => {
  mockStatus = 'Arrival';
  mockProfile.charting = charting;
  await renderInApp(
    <>
      <PatientChartButton incident={{ id: 'call' } as ActiveIncident} leaveFor={() => {}} />
      <StatusDock leaveFor={() => {}} />
    </>,
  );
  // The buttons come in the order of rendering, so the order is checked along with the names.
  const shown = screen.getAllByRole('button').map((button) => button.props.accessibilityLabel as string);
  expect(shown).toEqual(buttons);
  expect(screen.queryAllByText(/^You can't document patients\./)).toHaveLength(charting ? 0 : 1);
});
