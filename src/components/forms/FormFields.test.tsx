import { fireEvent, screen } from '@testing-library/react-native';
import { Keyboard } from 'react-native';

import { renderInApp } from '@/testing/render';

import { Button } from '../basics/Button';
import { FormFields } from './FormFields';

test('a form closes the keyboard and takes no taps while it is being sent, and only then', async () => {
  const closeKeyboard = jest.spyOn(Keyboard, 'dismiss');
  const choose = jest.fn();
  const form = (isSaving: boolean) => (
    <FormFields isSaving={isSaving}>
      <Button label="Choose" onPress={choose} />
    </FormFields>
  );
  const { rerender } = await renderInApp(form(false));
  const tap = () => fireEvent.press(screen.getByRole('button', { name: 'Choose' }));
  tap();
  expect(closeKeyboard).not.toHaveBeenCalled();
  rerender(form(true));
  tap();
  expect(closeKeyboard).toHaveBeenCalledTimes(1);
  rerender(form(false));
  tap();
  expect(choose).toHaveBeenCalledTimes(2);
  expect(closeKeyboard).toHaveBeenCalledTimes(1);
});
