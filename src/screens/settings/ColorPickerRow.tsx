/*
 * Shows a color with its hex text and opens the dialog that changes it. The row keeps no copy of
 * the color: a new one goes to the owner through `onValueChange` and comes back as `value`. This
 * module and `ColorDialog` import each other, which works because each uses the other's exports
 * only while rendering.
 */
import { useState } from 'react';
import { View } from 'react-native';

import { RowContent } from '@/components/lists/ListRow';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { useColor } from '@/components/basics/useColor';

import { ColorDialog } from './ColorDialog';

export interface ColorPickerProps {
  label: string;
  description?: string;
  value: string;
  onValueChange: (color: string) => void;
}

export function ColorPickerRow({ label, description, value, onValueChange }: ColorPickerProps) {
  // The dialog is mounted only while this is true, so each opening starts from the current `value`
  // and not from an abandoned draft.
  const [isOpen, setOpen] = useState(false);
  return (
    <>
      <Touchable onPress={() => setOpen(true)}>
        <RowContent
          title={label}
          subtitle={description}
          badge={
            <Text size="note" color="textQuiet" style={{ fontVariant: ['tabular-nums'] }}>
              {value}
            </Text>
          }
          right={<Swatch color={value} size={24} />}
        />
      </Touchable>
      {isOpen && (
        <ColorDialog
          label={label}
          description={description}
          value={value}
          onValueChange={onValueChange}
          onClose={() => setOpen(false)}
        />
      )}
    </>
  );
}

export function Swatch({ color, size }: { color: string; size: number }) {
  const borderColor = useColor('inputBorder');
  return (
    <View
      style={{
        width: size,
        height: size,
        borderRadius: 6,
        borderWidth: 1,
        borderColor,
        backgroundColor: color,
      }}
    />
  );
}
