import { render } from '@testing-library/react-native';
import { activateKeepAwakeAsync, deactivateKeepAwake } from 'expo-keep-awake';
import { AppState, type AppStateStatus } from 'react-native';

import { StaysAwake } from './StaysAwake';

jest.mock('expo-keep-awake', () => ({
  activateKeepAwakeAsync: jest.fn().mockResolvedValue(undefined),
  deactivateKeepAwake: jest.fn().mockResolvedValue(undefined),
}));

test('a screen that stays on still does after a look at another app', () => {
  const listen = jest.spyOn(AppState, 'addEventListener');
  const { unmount } = render(<StaysAwake />);
  expect(activateKeepAwakeAsync).toHaveBeenCalledTimes(1);
  const tell = (state: AppStateStatus) => listen.mock.calls.forEach(([, hear]) => hear(state));
  tell('background');
  expect(activateKeepAwakeAsync).toHaveBeenCalledTimes(1);
  tell('active');
  expect(activateKeepAwakeAsync).toHaveBeenCalledTimes(2);
  unmount();
  expect(deactivateKeepAwake).toHaveBeenCalledTimes(1);
});
