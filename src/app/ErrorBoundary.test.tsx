import { fireEvent, screen } from '@testing-library/react-native';
import { Text } from 'react-native';

import { isUpdateAvailable } from '../services/device/appUpdates';
import { renderInApp } from '../testing/render';

import { ErrorBoundary } from './ErrorBoundary';

jest.mock('../services/device/appUpdates');
jest.mock('../lib/state/afterStart', () => ({
  afterStart(check: () => void) {
    check();
    return () => {};
  },
}));

test('what fails while it is drawn gives way to an error screen, which offers a newer version and another try', async () => {
  jest.mocked(isUpdateAvailable).mockResolvedValue(true);
  jest.spyOn(console, 'error').mockImplementation();
  let isBroken = true;
  function Fragile() {
    if (isBroken) throw new Error('No such chart');
    return <Text>All is well</Text>;
  }
  await renderInApp(
    <ErrorBoundary>
      <Fragile />
    </ErrorBoundary>,
  );
  const tryAgain = () => fireEvent.press(screen.getByRole('button', { name: 'Try Again' }));
  expect(screen.getByText('Something went wrong')).toBeTruthy();
  expect(screen.getByText('No such chart')).toBeTruthy();
  expect(await screen.findByRole('button', { name: 'Update Now' })).toBeTruthy();

  tryAgain();
  expect(screen.getByText('Something went wrong')).toBeTruthy();

  isBroken = false;
  tryAgain();
  expect(screen.getByText('All is well')).toBeTruthy();
  expect(screen.queryByText('Update available')).toBeNull();
});
