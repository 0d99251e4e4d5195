import { act, fireEvent, screen } from '@testing-library/react-native';

import { renderInApp } from '@/testing/render';

import { StatusDock } from './StatusDock';

const mockStep = jest.fn(async (_status: string) => ({ ok: true }));
let mockStatus = 'Transporting';
jest.mock('@/contexts/crew/ActiveAssignmentProvider', () => ({
  useActiveAssignment: () => ({
    unitStatus: mockStatus,
    isUpdatingStatus: false,
    updateUnitStatus: mockStep,
  }),
}));
jest.mock('../patient/useShowCode', () => ({ useShowCode: () => ({ step: 'idle' }) }));
jest.mock('@/services/device/feel', () => ({ feel: () => {} }));

test('a finger on its way to the step that a colleague has just made doesn’t make the next one', async () => {
  const dock = () => <StatusDock leaveFor={() => {}} />;
  const { rerender } = await renderInApp(dock());
  jest.useFakeTimers();
  const touch = { nativeEvent: { timestamp: 0 }, persist() {}, currentTarget: { measure() {} } };
  act(() => screen.getByRole('button', { name: 'Arrival' }).props.onResponderGrant(touch));
  mockStatus = 'Arrival';
  rerender(dock());
  const next = screen.getByRole('button', { name: 'Available' });
  act(() => next.props.onResponderRelease(touch));
  act(() => jest.advanceTimersByTime(900));
  fireEvent.press(next);
  expect(mockStep).not.toHaveBeenCalled();

  act(() => jest.advanceTimersByTime(100));
  fireEvent.press(next);
  expect(mockStep.mock.calls).toEqual([['Available']]);
});
