import { fireEvent, screen } from '@testing-library/react-native';
import { Text } from 'react-native';

import { renderInApp } from '../testing/render';

import { ErrorBoundary } from './ErrorBoundary';

test('what fails while it is drawn gives way to an error screen, and can be tried again', async () => {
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

  tryAgain();
  expect(screen.getByText('Something went wrong')).toBeTruthy();

  isBroken = false;
  tryAgain();
  expect(screen.getByText('All is well')).toBeTruthy();
});
