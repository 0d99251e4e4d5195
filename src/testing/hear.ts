import { waitFor } from '@testing-library/react-native';

import { followLive, type Feed } from '@/services/data/live';

const SOON = { timeout: 15_000 };

/** Follows these feeds as the signed-in person does. */
export async function hear(feeds: readonly Feed[], onEvent: jest.Mock = jest.fn()) {
  const onLive = jest.fn();
  const { stop } = followLive({ name: 'heard', feeds, onEvent, onLive });
  await waitFor(() => expect(onLive).toHaveBeenLastCalledWith(true), SOON);
  return {
    stop,
    /** Makes a change, and waits until a feed has reported it. */
    async after(change: () => PromiseLike<unknown>) {
      onEvent.mockClear();
      await change();
      await waitFor(() => expect(onEvent).toHaveBeenCalled(), SOON);
    },
  };
}
