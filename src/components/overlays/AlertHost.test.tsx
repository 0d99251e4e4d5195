import { fireEvent, screen } from '@testing-library/react-native';
import { act } from 'react';
import { Alert, Modal, Text } from 'react-native';

import { showAlert } from '@/services/alert';
import { dropAlerts, queueAlert } from '@/services/alertQueue';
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

  act(() => queueAlert('For one person'));
  act(dropAlerts);
  expect(screen.queryByRole('button')).toBeNull();
});

test("the phone's own alert takes over unless it would leave out buttons", () => {
  const own = jest.spyOn(Alert, 'alert').mockImplementation();
  const buttons = ['Instant', 'Hourly', 'Off', 'Cancel'].map((text) => ({ text }));
  act(() => showAlert('How often?', undefined, buttons.slice(1)));
  expect(own).toHaveBeenCalledTimes(1);
  expect(screen.queryByText('How often?')).toBeNull();

  act(() => showAlert('How often?', undefined, buttons));
  expect(own).toHaveBeenCalledTimes(1);
  fireEvent.press(screen.getByRole('button', { name: 'Cancel' }));
});
