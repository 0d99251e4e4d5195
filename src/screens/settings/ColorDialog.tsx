/*
 * Lets the user edit one color as a draft and hands it over only when they apply it. Typing and
 * tapping a preset both write to `entered`, from which the preview, the error text, the marked
 * preset and the state of the button follow. `apply` is the one way out to `onValueChange`;
 * closing drops the draft.
 */
import { useState } from 'react';

import { Column, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { FramedTextField } from '@/components/fields/TextField';
import { IconButton } from '@/components/basics/IconButton';
import { Dialog } from '@/components/overlays/Dialog';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { useColor } from '@/components/basics/useColor';
import { tint } from '@/theme/tint';
import { radii } from '@/theme/tokens';

import { Swatch, type ColorPickerProps } from './ColorPickerRow';

/**
 * Takes `#` with three or six hex digits in either case: `#fff` and `#2659D2` match, `abc`,
 * `#12345` and an empty text don't.
 */
const HEX_COLOR = /^#([\da-f]{3}|[\da-f]{6})$/i;

/**
 * Each color is also the React key and the accessibility label of its preset, so the list must
 * hold no duplicates.
 */
const PRESETS = [
  ...['#C22026', '#EF4444', '#F5A623', '#FAB515', '#3ECF8E', '#17DB4E', '#0DA535', '#2659D2', '#2D206F'],
  ...['#6366F1', '#EC4899', '#8B5CF6', '#FFFFFF', '#EDEDED', '#7A7A7A', '#4A4A4A', '#3F3F3F', '#282828'],
  ...['#1C1C1C', '#101010'],
];

interface ColorDialogProps extends ColorPickerProps {
  onClose: () => void;
}

/** The user picks a preset or types a color. Nothing changes until they apply it. */
export function ColorDialog({ label, description, value, onValueChange, onClose }: ColorDialogProps) {
  // `useState` reads `value` only on the first render, so a later change of the prop doesn't
  // overwrite what the user has entered.
  const [entered, setEntered] = useState(value);
  const isValid = HEX_COLOR.test(entered);

  // The button is disabled for an invalid text, so `entered` matches `HEX_COLOR` here. For
  // example, `#aBc` is passed on as `#aaBBcc`.
  function apply() {
    // The color is stored with six digits, since screens append its opacity.
    onValueChange(tint(entered, ''));
    onClose();
  }

  return (
    <Dialog
      title={label}
      onClose={onClose}
      right={<IconButton icon="close" label="Close" onPress={onClose} />}
    >
      {description && <Text color="textSecondary">{description}</Text>}
      <Row gap="md">
        <Swatch color={isValid ? entered : '#000000'} size={40} />
        <FramedTextField
          accessibilityLabel="Hex color"
          placeholder="#000000"
          autoCapitalize="characters"
          autoCorrect={false}
          maxLength={7}
          value={entered}
          onChangeText={setEntered}
          style={{ flexGrow: 1, flexShrink: 1, minWidth: 0, fontVariant: ['tabular-nums'] }}
        />
        {entered !== '' && !isValid && (
          <Text shrink role="alert" size="note" weight="medium" color="error">
            Invalid hex
          </Text>
        )}
      </Row>
      <Column gap="sm">
        <Text size="caption" weight="semiBold" color="textQuiet" capitals>
          Presets
        </Text>
        <Row wrap gap="sm">
          {PRESETS.map((preset) => (
            <Preset
              key={preset}
              color={preset}
              selected={preset === entered}
              onPress={() => setEntered(preset)}
            />
          ))}
        </Row>
      </Column>
      <Button label="Apply Color" disabled={!isValid} onPress={apply} />
    </Dialog>
  );
}

interface PresetProps {
  color: string;
  /**
   * The dialog compares the texts exactly. Typing `#2659d2` in lower case therefore doesn't mark
   * the preset `#2659D2`.
   */
  selected: boolean;
  onPress: () => void;
}

function Preset({ color, selected, onPress }: PresetProps) {
  const line = useColor(selected ? 'textPrimary' : 'cardBorder');
  return (
    <Touchable
      accessibilityLabel={color}
      accessibilityRole="radio"
      aria-checked={selected}
      onPress={onPress}
      style={{
        width: 44,
        borderRadius: radii.sm,
        borderWidth: selected ? 3 : 1,
        borderColor: line,
        backgroundColor: color,
      }}
    />
  );
}
