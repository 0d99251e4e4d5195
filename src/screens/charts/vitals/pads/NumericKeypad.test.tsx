import { fireEvent, screen } from '@testing-library/react-native';

import { renderInApp } from '@/testing/render';

import { NumericKeypad } from './NumericKeypad';

test('two thumbs that overlap lose no digit and change no order, and a finger that scrolls types nothing', async () => {
  const typed: string[] = [];
  await renderInApp(<NumericKeypad onPress={(key) => typed.push(key)} />);
  const touch = (name: string, event: 'touchStart' | 'touchEnd', fingers: number, pageY = 0) =>
    fireEvent(screen.getByRole('button', { name }), event, {
      nativeEvent: { changedTouches: [{ pageX: 0, pageY }], touches: Array.from({ length: fingers }) },
    });
  touch('1', 'touchStart', 1);
  touch('4', 'touchStart', 2);
  touch('4', 'touchEnd', 1);
  touch('1', 'touchEnd', 0);
  touch('0', 'touchStart', 1);
  touch('0', 'touchEnd', 0);
  // Browsers also report a press after the touch. It must not count again.
  fireEvent.press(screen.getByRole('button', { name: '0' }));
  touch('9', 'touchStart', 1);
  touch('9', 'touchEnd', 0, 60);
  expect(typed).toEqual(['1', '4', '0']);
});
