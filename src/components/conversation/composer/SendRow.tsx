import { useImperativeHandle, useRef, useState, type ReactNode, type Ref } from 'react';
import { useWindowDimensions, type TextInput, type TextInputProps } from 'react-native';

import { spacing } from '@/theme/tokens';
import { lineHeight, textSizes } from '@/theme/typography';
import { Column, Disc, Row } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { Touchable } from '@/components/basics/Touchable';
import { useColor } from '@/components/basics/useColor';
import { TextField } from '@/components/fields/TextField';

import { ForWriters } from './ForWriters';

/** As high as the button beside it: both are hit with a gloved thumb. */
const HEIGHT = 56;
const PAD_Y = 17;
const MAX_LETTERS = 4000;
/** A browser's field grows with its text only when told to; a phone's does by itself. */
const GROWS_WITH_TEXT = { fieldSizing: 'content' } as object;
/** A long name in the placeholder is no reason to grow. */
const ON_ONE_LINE = { whiteSpace: 'nowrap', textOverflow: 'ellipsis', overflow: 'hidden' } as object;

interface SendRowProps extends Pick<
  TextInputProps,
  'placeholder' | 'value' | 'onChangeText' | 'onSelectionChange' | 'selection' | 'maxLength'
> {
  ref?: Ref<TextInput>;
  canSend: boolean;
  onSend: () => void;
  /** Before the field. */
  left?: ReactNode;
}

/** A field for a message, with its send button. */
export const SendRow = (row: SendRowProps) => (
  <ForWriters>
    <WritingRow {...row} />
  </ForWriters>
);

/** The return key begins a new line; only the button sends. */
function WritingRow({ ref, canSend, onSend, left, placeholder, ...field }: SendRowProps) {
  const [hasFocus, setFocus] = useState(false);
  const input = useRef<TextInput>(null);
  useImperativeHandle(ref, () => input.current!);
  const backgroundColor = useColor('inputBackground');
  const borderColor = useColor(hasFocus ? 'textSecondary' : 'inputBorder');
  const { fontScale } = useWindowDimensions();
  const oneLine = Math.max(HEIGHT, 2 * PAD_Y + lineHeight(textSizes.body) * fontScale);

  function send() {
    onSend();
    // In a browser, the send button has the focus now, so the field takes it back. After a picture without text, the user
    // needs no keyboard.
    if (field.value?.trim()) input.current?.focus();
  }

  return (
    <Row align="end" gap="sm">
      {left && (
        <Column center style={{ height: HEIGHT }}>
          {left}
        </Column>
      )}
      <TextField
        ref={input}
        multiline
        accessibilityLabel={placeholder}
        placeholder={placeholder}
        maxLength={MAX_LETTERS}
        onFocus={() => setFocus(true)}
        onBlur={() => setFocus(false)}
        style={[
          {
            flex: 1,
            minWidth: 0,
            minHeight: HEIGHT,
            maxHeight: field.value ? HEIGHT * 3 : oneLine,
            paddingHorizontal: spacing.md,
            paddingVertical: PAD_Y,
            borderWidth: 1,
            borderRadius: HEIGHT / 2,
            borderColor,
            backgroundColor,
          },
          GROWS_WITH_TEXT,
          !field.value && ON_ONE_LINE,
        ]}
        {...field}
      />
      <Touchable accessibilityLabel="Send" disabled={!canSend} disabledOpacity={1} onPress={send}>
        <Disc size={HEIGHT} background={canSend ? 'primary' : 'inputBackground'}>
          <Icon name="send" size={24} color={canSend ? 'primaryContrast' : 'iconMuted'} />
        </Disc>
      </Touchable>
    </Row>
  );
}
