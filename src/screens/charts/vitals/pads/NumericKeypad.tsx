import { useEffect, useEffectEvent, useRef } from 'react';
import { useWindowDimensions, type View } from 'react-native';

import { Column, Row } from '@/components/basics/Box';
import { Text } from '@/components/basics/Text';
import { Touchable, type TouchableProps } from '@/components/basics/Touchable';
import { useColor } from '@/components/basics/useColor';
import { keypad } from '@/services/device/strayTouches';
import { watchTypedKeys } from '@/services/device/typedKeys';
import { radii } from '@/theme/tokens';

import { DECIMAL_KEYS, isKey, WHOLE_KEYS, type Key } from './keys';
import { useAreKeysBeside } from './useAreKeysBeside';
import { useThumbs } from './useThumbs';

const COLUMNS = 3;
const ROWS = [0, 3, 6, 9];
/** What a screen reader says for a key that is no digit. */
const NAMES: Partial<Record<Key, string>> = { C: 'Clear', '⌫': 'Backspace', '.': 'Point' };

/** Keys on a computer's keyboard, and the pad's keys that they stand for. */
const TYPED: Record<string, Key> = { Backspace: '⌫', Delete: 'C', ',': '.' };

interface NumericKeypadProps {
  onPress: (key: Key) => void;
  /** With a point in place of the key that clears. */
  decimal?: boolean;
}

/** Keys for a gloved thumb. */
export function NumericKeypad({ onPress, decimal = false }: NumericKeypadProps) {
  const keys = decimal ? DECIMAL_KEYS : WHOLE_KEYS;
  const pad = useRef<View>(null);
  const handlersOf = useThumbs(onPress, ({ pageX, pageY }, reported) => {
    let found: Key | null = reported;
    // A phone answers at once. A browser answers later, but reports each finger at its own key.
    pad.current?.measure((_x, _y, width, height, left, top) => {
      const column = Math.floor(((pageX - left) / width) * COLUMNS);
      const row = Math.floor(((pageY - top) / height) * ROWS.length);
      const isBeside = column < 0 || column >= COLUMNS;
      found = (!isBeside && keys[row * COLUMNS + column]) || null;
    });
    return found;
  });
  const type = useEffectEvent((typed: string) => {
    const key = TYPED[typed] ?? typed;
    if (isKey(key)) onPress(key);
  });
  useEffect(() => watchTypedKeys(pad.current, (typed) => type(typed)), []);
  return (
    <Column ref={pad} gap="sm" {...keypad}>
      {ROWS.map((start) => (
        <Row key={start} gap="sm">
          {keys.slice(start, start + COLUMNS).map((key) => (
            <KeyButton key={key} value={key} {...handlersOf(key)} />
          ))}
        </Row>
      ))}
    </Column>
  );
}

function KeyButton({ value, ...handlers }: { value: Key } & TouchableProps) {
  const isAction = value === 'C' || value === '⌫';
  const backgroundColor = useColor('inputBackground');
  const borderColor = useColor('cardBorder');
  return (
    <Touchable
      accessibilityLabel={NAMES[value] ?? value}
      {...handlers}
      pressedOpacity={0.4}
      style={[
        { flex: 1, minHeight: useKeyHeight(), borderRadius: radii.md },
        !isAction && { backgroundColor, borderWidth: 1, borderColor },
      ]}
    >
      <Text
        align="center"
        weight="semiBold"
        size={value === 'C' ? 'headline' : 'hero'}
        color={isAction ? 'textMuted' : 'textPrimary'}
        maxFontSizeMultiplier={1.4}
      >
        {value}
      </Text>
    </Touchable>
  );
}

/** Small screens have smaller keys, so that nobody scrolls between two digits. */
function useKeyHeight(): number {
  const { height } = useWindowDimensions();
  if (useAreKeysBeside()) return height < 500 ? 44 : 60;
  if (height < 600) return 44;
  if (height < 700) return 52;
  if (height < 800) return 60;
  return height < 1000 ? 68 : 84;
}
