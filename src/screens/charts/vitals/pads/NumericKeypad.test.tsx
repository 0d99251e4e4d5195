import { fireEvent, screen } from '@testing-library/react-native';
import { View, type MeasureOnSuccessCallback } from 'react-native';

import { renderInApp } from '@/testing/render';

import { WHOLE_KEYS } from './keys';
import { NumericKeypad } from './NumericKeypad';

type Key = (typeof WHOLE_KEYS)[number];

const KEY_SIZE = 100;
const PAD = { left: 20, top: 300, width: 3 * KEY_SIZE, height: 4 * KEY_SIZE };

function placeOf(key: Key) {
  const at = WHOLE_KEYS.indexOf(key);
  return {
    pageX: PAD.left + (0.5 + (at % 3)) * KEY_SIZE,
    pageY: PAD.top + (0.5 + Math.floor(at / 3)) * KEY_SIZE,
  };
}

afterEach(() => jest.restoreAllMocks());

test.each(['browser', 'phone'])(
  'on a %s, two thumbs that overlap lose no digit, and a finger that scrolls or rests beside the pad types nothing',
  async (device) => {
    const isPhone = device === 'phone';
    const { left, top, width, height } = PAD;
    if (isPhone) {
      const measure = (tell: MeasureOnSuccessCallback) => tell(0, 0, width, height, left, top);
      jest.spyOn(View.prototype, 'measure').mockImplementation(measure);
    }
    const typed: string[] = [];
    await renderInApp(<NumericKeypad onPress={(key) => typed.push(key)} />);

    const down = new Set<number>();
    let firstKey: Key = '1';
    /** A browser reports each finger at its own key, a phone at the key of the first one that is down. */
    function touch(event: 'touchStart' | 'touchEnd', identifier: number, key: Key, place = placeOf(key)) {
      if (down.size === 0) firstKey = key;
      if (event === 'touchStart') down.add(identifier);
      else down.delete(identifier);
      fireEvent(screen.getByRole('button', { name: isPhone ? firstKey : key }), event, {
        nativeEvent: { changedTouches: [{ identifier, ...place }], touches: [...down] },
      });
    }
    touch('touchStart', 0, '1');
    touch('touchStart', 1, '2');
    touch('touchEnd', 0, '1');
    touch('touchStart', 0, '0');
    touch('touchEnd', 1, '2');
    touch('touchEnd', 0, '0');
    // Browsers also report a press after the touch. It must not count again.
    fireEvent.press(screen.getByRole('button', { name: '0' }));
    expect(typed.splice(0)).toEqual(['1', '2', '0']);

    touch('touchStart', 0, '9');
    touch('touchEnd', 0, '9', { pageX: 0, pageY: 0 });
    touch('touchStart', 0, '8');
    if (isPhone) {
      const beside = { pageX: PAD.left - 1, pageY: PAD.top + 1 };
      touch('touchStart', 1, '8', beside);
      touch('touchEnd', 1, '8', beside);
    }
    touch('touchEnd', 0, '8');
    expect(typed).toEqual(['8']);
  },
);
