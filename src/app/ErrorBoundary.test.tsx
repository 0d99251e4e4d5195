import { fireEvent, screen } from '@testing-library/react-native';
import { Text } from 'react-native';

import { renderInApp } from '../testing/render';

import { ErrorBoundary } from './ErrorBoundary';

test('what fails to draw is told, and drawn anew when asked', async () => {
  const log = jest.spyOn(console, 'error').mockImplementation();
  let isBroken = true;
  function Fragile() {
    if (isBroken) throw new Error('');
    return <Text>all well</Text>;
  }
  await renderInApp(
    <ErrorBoundary>
      <Fragile />
    </ErrorBoundary>,
  );
  screen.getByText('Unknown error');
  expect(log).toHaveBeenCalledWith('[ErrorBoundary] Caught error:', expect.any(Error));

  fireEvent.press(screen.getByText('Try Again'));
  screen.getByText('Something went wrong');
  isBroken = false;
  fireEvent.press(screen.getByText('Try Again'));
  screen.getByText('all well');
});
