import { fireEvent, screen } from '@testing-library/react-native';

import { showAlert } from '@/services/alert';
import { renderInApp } from '@/testing/render';

import { Text } from '../basics/Text';
import { LoadedList } from './LoadedList';
import { MoveHandle } from './MovableLines';

jest.mock('@/services/alert');

test('who can’t drag moves a row by its grip, which offers only ways that there are', async () => {
  const onMove = jest.fn();
  await renderInApp(
    <LoadedList
      data={['Ice', 'Water', 'Fuel']}
      failed={false}
      isRefreshing={false}
      refresh={() => {}}
      keyOf={(name) => name}
      renderItem={(name) => <MoveHandle name={name} />}
      onMove={onMove}
      empty={<Text>None</Text>}
    />,
  );
  const waysOf = (name: string) => {
    fireEvent.press(screen.getByRole('button', { name: `Move ${name}` }));
    return jest.mocked(showAlert).mock.lastCall![2]!;
  };
  expect(waysOf('Ice').map(({ text }) => text)).toEqual(['Down', 'Cancel']);

  const [first, up] = waysOf('Fuel');
  first!.onPress!();
  expect(onMove).toHaveBeenLastCalledWith('Fuel', null);
  up!.onPress!();
  expect(onMove).toHaveBeenLastCalledWith('Fuel', 'Ice');
});
