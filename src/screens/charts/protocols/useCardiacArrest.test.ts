import { act, renderHook } from '@testing-library/react-native';

import { showAlert } from '@/services/alert';

import { buildAutoNarrative } from './protocolSteps';
import { useCardiacArrest } from './useCardiacArrest';

jest.mock('@/services/alert', () => ({ showAlert: jest.fn() }));
jest.mock('@/contexts/charts/protocols', () => ({
  beginProtocol: () => 'session',
  logStep: jest.fn(),
  leaveProtocol: jest.fn(),
}));

beforeEach(() => jest.useFakeTimers());
afterEach(() => jest.useRealTimers());

test('each dose begins the countdown anew, and its end is told once', () => {
  const { result } = renderHook(() => useCardiacArrest('chart'));
  const pass = (seconds: number) => act(() => jest.advanceTimersByTime(seconds * 1000));
  act(() => result.current.giveEpi());
  pass(0.5);
  // The second half of a double tap.
  act(() => result.current.giveEpi());
  expect(result.current.epi.doses).toBe(1);
  pass(59.5);
  expect(result.current.epi.secondsRemaining).toBe(120);
  act(() => result.current.giveEpi());
  pass(179);
  expect(result.current.epi).toEqual({ isActive: true, secondsRemaining: 1, doses: 2 });
  expect(showAlert).not.toHaveBeenCalled();
  pass(30);
  expect(result.current.epi).toEqual({ isActive: false, secondsRemaining: 0, doses: 2 });
  expect(showAlert).toHaveBeenCalledTimes(1);

  act(() => result.current.giveEpi());
  act(() => result.current.confirmRosc());
  pass(200);
  expect(showAlert).toHaveBeenCalledTimes(1);
});

test('the log tells pauses from the start, and becomes the chart’s narrative', () => {
  const { result } = renderHook(() => useCardiacArrest('chart'));
  const press = (action: () => void) => act(action);
  press(() => result.current.toggleCpr());
  act(() => jest.advanceTimersByTime(6_005_000));
  press(() => result.current.toggleCpr());
  press(() => result.current.log('rhythm_check', 'VF'));
  press(() => result.current.log('airway_placed', ''));
  act(() => jest.advanceTimersByTime(2000));
  press(() => result.current.toggleCpr());
  expect(buildAutoNarrative(result.current.steps).split('\n')).toEqual([
    'Cardiac Arrest Protocol activated.',
    '',
    '[00:00] CPR initiated. Compressions begun at scene.',
    '[100:05] CPR paused for rhythm check / pulse check.',
    '[100:05] Rhythm check performed. Rhythm: VF.',
    '[100:05] Advanced airway placed.',
    '[100:07] CPR resumed after pause.',
    '',
    'Protocol concluded.',
  ]);
  expect(buildAutoNarrative([])).toBe('');
});
