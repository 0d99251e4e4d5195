/** @jest-environment ./src/testing/withBackend.ts */
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';

import { backend } from '@/testing/backend';
import { openScreen } from '@/testing/openScreen';
import { press } from '@/testing/press';

// Picks a colleague, enters another number before the lookup has ended, and checks that the
// entered number stays.
test('a colleague’s number that is found late doesn’t replace the one that was entered meanwhile', async () => {
  await openScreen('dario@sentrova.test', 'SmsCompose');
  fireEvent.changeText(await screen.findByPlaceholderText('Search by name...'), 'Grace');
  await screen.findByRole('button', { name: /^Grace Lin/ });
  const requests = jest.spyOn(global, 'fetch');
  // Finds the lookup among the requests by its query, and gives -1 until it has been sent.
  const lookUp = () => requests.mock.calls.findIndex(([url]) => String(url).includes('select=phone_e164'));
  // Slowed only after the search has found Grace, so that the search itself isn't held up.
  await backend.fault({ kind: 'slow', path: '/chat_users', delayMs: 1_000, times: null });
  press(/^Grace Lin/);
  await waitFor(() => expect(lookUp()).not.toBe(-1));
  fireEvent.changeText(screen.getByLabelText('or enter a number'), '(646) 555-0177');
  press('Use this number');
  await screen.findByText('To: +16465550177');
  // Waits for the slowed answer itself, since a check before it arrives would prove nothing.
  await act(async () => void (await requests.mock.results[lookUp()]!.value));
  // Gives the app time to act on that answer before the last check.
  await act(() => new Promise((resolve) => setTimeout(resolve, 300)));
  screen.getByText('To: +16465550177');
});
