/*
 * Draws a row with a label, a preview of the value and, if needed, an error. It edits nothing
 * itself: a tap calls `onPress`, and the caller opens the editor and passes the new value back in.
 */
import type { Ref } from 'react';
import type { View } from 'react-native';

import { radii, spacing } from '@/theme/tokens';

import { Column } from '../basics/Box';
import { Icon, type IconName } from '../basics/Icon';
import { Text } from '../basics/Text';
import { Touchable } from '../basics/Touchable';
import { useColor } from '../basics/useColor';
import { WholeWords } from '../basics/WholeWords';
import { FieldError } from './FieldFrame';

interface EditableRowProps {
  label: string;
  value?: string | null;
  placeholder?: string;
  icon?: IconName;
  onPress: () => void;
  /**
   * Applies to a value only; the placeholder is never cut.
   */
  maxPreviewLines?: number;
  /**
   * An error draws its border even so.
   */
  borderless?: boolean;
  disabled?: boolean;
  /** What is wrong with the value. */
  error?: string | null;
  ref?: Ref<View>;
}

/** Shows a value; a tap opens its editor. */
export function EditableRow({
  label,
  value,
  placeholder = 'Tap to edit',
  icon,
  onPress,
  maxPreviewLines = 2,
  borderless,
  disabled,
  error,
  ref,
}: EditableRowProps) {
  const backgroundColor = useColor('inputBackground');
  const borderColor = useColor(error ? 'destructive' : 'inputBorder');
  // A value of spaces alone counts as missing, so the placeholder shows instead of a row that
  // looks blank.
  const present = Boolean(value?.trim());
  // The border is 2 wide with an error, otherwise 1, or absent if `borderless`. A disabled row
  // loses its chevron, as a tap opens nothing.
  return (
    <Touchable
      ref={ref}
      disabled={disabled}
      disabledOpacity={0.5}
      onPress={onPress}
      style={[
        {
          flexDirection: 'row',
          alignItems: 'center',
          gap: 12,
          paddingHorizontal: spacing.md,
          paddingVertical: 12,
          borderRadius: radii.md,
          backgroundColor,
        },
        (!borderless || error) && { borderWidth: error ? 2 : 1, borderColor },
      ]}
    >
      {icon && <Icon name={icon} color="textSecondary" />}
      <Column fill gap="xs">
        <WholeWords size="caption" weight="semiBold" color="textSecondary" capitals>
          {label}
        </WholeWords>
        <Text
          color={present ? 'textPrimary' : 'textSecondary'}
          numberOfLines={present ? maxPreviewLines : undefined}
        >
          {present ? value : placeholder}
        </Text>
        {error && <FieldError message={error} />}
      </Column>
      {!disabled && <Icon name="chevron-forward" color="textSecondary" />}
    </Touchable>
  );
}
