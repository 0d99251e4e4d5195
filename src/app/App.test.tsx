/** @jest-environment ./src/testing/withBackend.ts */
import { fireEvent, render, screen } from '@testing-library/react-native';

import { backend } from '../testing/backend';

import { App } from './App';

test('tells whether the back end answers, and asks again on request', async () => {
  await backend.fault({ kind: 'fail', path: '/rest/v1/' });
  render(<App />);
  await screen.findByText("Can't reach the back end");

  fireEvent.press(screen.getByRole('button', { name: 'Try again' }));
  await screen.findByText('Connected');
});
