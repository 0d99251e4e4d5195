import { fireEvent, screen } from '@testing-library/react-native';
import { useState } from 'react';
import { Image } from 'react-native';

import { hushConsole } from '@/testing/hushConsole';
import { renderInApp } from '@/testing/render';

import { Avatar } from '../basics/Avatar';
import { SearchField } from '../fields/SearchField';
import { ListRow } from './ListRow';
import { MeasuredCell } from './MeasuredCell';
import { RowGroup } from './RowGroup';
import { SwitchRow } from './SwitchRow';

test('rows answer a tap anywhere, unless they are disabled or only tell', async () => {
  const onPress = jest.fn();
  const onValueChange = jest.fn();
  await renderInApp(
    <RowGroup title="Shift">
      <ListRow title="Venue" value="Riverside Arena" onPress={onPress} />
      <ListRow title="Pay" disabled onPress={onPress} />
      <ListRow title="Starts" value="6:30 PM" />
      <SwitchRow title="Remind me" subtitle="An hour before" value onValueChange={onValueChange} />
    </RowGroup>,
  );
  for (const text of ['Riverside Arena', 'Pay', '6:30 PM']) fireEvent.press(screen.getByText(text));
  expect(onPress).toHaveBeenCalledTimes(1);

  expect(screen.getByRole('switch', { name: 'Remind me' })).toBeChecked();
  fireEvent.press(screen.getByText('An hour before'));
  expect(onValueChange).toHaveBeenCalledWith(false);
});

test('a row of a group keeps its state when another comes before it', async () => {
  function Reminder() {
    const [isOn, setOn] = useState(false);
    return <SwitchRow title="Remind me" value={isOn} onValueChange={setOn} />;
  }
  const group = (hasVenue: boolean) => (
    <RowGroup>
      {hasVenue && <ListRow title="Venue" />}
      <Reminder />
    </RowGroup>
  );
  await renderInApp(group(false));
  fireEvent.press(screen.getByRole('switch'));
  screen.rerender(group(true));
  expect(screen.getByRole('switch')).toBeChecked();
});

test.each([
  ['Dana Whitfield', 'DW'],
  ['  marcus de la  cruz ', 'MC'],
  ['Élodie', 'É'],
  ['', '?'],
])('Avatar of "%s" without a photo', async (name, initials) => {
  await renderInApp(<Avatar name={name} />);
  expect(screen.getByText(initials, { includeHiddenElements: true })).toBeOnTheScreen();
});

test('Avatar shows initials for a photo that does not load, and tries the next one', async () => {
  const hidden = { includeHiddenElements: true };
  await renderInApp(<Avatar name="Dana Whitfield" photo="https://photos.test/1.jpg" />);
  expect(screen.queryByText('DW', hidden)).toBeNull();
  fireEvent(screen.UNSAFE_getByType(Image), 'error');
  expect(screen.getByText('DW', hidden)).toBeOnTheScreen();
  screen.rerender(<Avatar name="Dana Whitfield" photo="https://photos.test/2.jpg" />);
  expect(screen.queryByText('DW', hidden)).toBeNull();
});

test('SearchField offers to clear what was typed', async () => {
  function Search() {
    const [text, setText] = useState('');
    return <SearchField value={text} onChangeText={setText} placeholder="Search crew" />;
  }
  await renderInApp(<Search />);
  expect(screen.queryByRole('button')).toBeNull();
  fireEvent.changeText(screen.getByLabelText('Search crew'), 'Dana');
  fireEvent.press(screen.getByRole('button', { name: 'Clear search' }));
  expect(screen.getByLabelText('Search crew')).toHaveProp('value', '');
});

test('a row that tells its size when its list no longer has it harms nobody', async () => {
  hushConsole();
  const onLayout = jest.fn(() => {
    throw new Error('index out of bounds, not enough layouts');
  });
  await renderInApp(<MeasuredCell testID="row" onLayout={onLayout} />);
  fireEvent(screen.getByTestId('row'), 'layout', {});
  expect(onLayout).toHaveBeenCalled();
});
