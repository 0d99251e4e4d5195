/*
 * Checks that Settled keeps its cards hidden while one is awaited, and never hides them again.
 */
import { act, screen } from '@testing-library/react-native';
import { Text } from 'react-native';

import { useAwaited } from '@/contexts/data/settling';
import { renderInApp } from '@/testing/render';

import { Settled } from './Settled';

/**
 * Draws its text even while loading, so any hiding is the work of Settled.
 */
function Card({ name, isLoading }: { name: string; isLoading: boolean }) {
  useAwaited(isLoading);
  return <Text>{name}</Text>;
}

test('cards show together once all have their answers, and stay when one is asked again', async () => {
  const onShown = jest.fn();
  const page = (isLoading: boolean) => (
    <Settled onShown={onShown}>
      <Card name="Tasks" isLoading={false} />
      <Card name="Travel" isLoading={isLoading} />
    </Settled>
  );
  await renderInApp(page(true));
  // Gives the page time to show too early, which the next two checks would notice.
  await act(() => new Promise((done) => setTimeout(done, 300)));
  expect(screen.queryByText('Tasks')).toBeNull();
  expect(onShown).not.toHaveBeenCalled();

  screen.rerender(page(false));
  expect(await screen.findByText('Tasks')).toBeOnTheScreen();
  expect(onShown).toHaveBeenCalledTimes(1);
  // The check after this doesn't wait: the cards must still be there at once.
  screen.rerender(page(true));
  expect(screen.getByText('Travel')).toBeOnTheScreen();
});
