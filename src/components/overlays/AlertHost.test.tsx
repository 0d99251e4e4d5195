import { fireEvent, screen } from '@testing-library/react-native';
import { act } from 'react';
import { Modal, Text } from 'react-native';

import { dropAlerts, holdAlerts, queueAlert } from '@/services/alertQueue';
import { renderInApp } from '@/testing/render';

import { AlertHost } from './AlertHost';

beforeEach(() =>
  renderInApp(
    <>
      <Text>Screen</Text>
      <AlertHost />
    </>,
  ),
);

test('a new alert lies on those that wait, and each runs what was chosen', () => {
  const remove = jest.fn();
  const cancel = jest.fn();
  act(() => {
    const buttons = [
      { text: 'Cancel', style: 'cancel' as const, onPress: cancel },
      { text: 'Delete', style: 'destructive' as const, onPress: remove },
    ];
    queueAlert('Delete the first?', 'It is gone for good.', buttons);
    queueAlert('Delete the second?', undefined, buttons);
    queueAlert('Done');
  });
  const titles = () => screen.getAllByRole('header').map(({ props }) => props.children);
  expect(titles()).toEqual(['Delete the first?', 'Delete the second?', 'Done']);

  fireEvent.press(screen.getByRole('button', { name: 'OK' }));
  fireEvent(screen.UNSAFE_getAllByType(Modal)[1]!, 'requestClose');
  expect(cancel).toHaveBeenCalledTimes(1);
  expect(titles()).toEqual(['Delete the first?']);

  const button = screen.getByRole('button', { name: 'Delete' });
  fireEvent.press(button);
  fireEvent.press(button);
  expect(remove).toHaveBeenCalledTimes(1);
  expect(screen.queryByRole('button')).toBeNull();

  act(() => queueAlert('For one person', undefined, [{ text: 'Cancel', style: 'cancel', onPress: cancel }]));
  act(dropAlerts);
  expect(screen.queryByRole('button')).toBeNull();
  expect(cancel).toHaveBeenCalledTimes(2);
});

test('while the app is locked, only its own question shows', () => {
  let open = () => {};
  act(() => void (open = holdAlerts(['Sign Out'])));
  act(() => {
    queueAlert('Please read the note on Milo Quist again');
    queueAlert('Sign Out');
  });
  const titles = () => screen.getAllByRole('header').map(({ props }) => props.children);
  expect(titles()).toEqual(['Sign Out']);
  act(open);
  expect(titles()).toEqual(['Please read the note on Milo Quist again', 'Sign Out']);
});
