import { useState } from 'react';
import { FlatList, Modal } from 'react-native';

import { radii, spacing } from '../../theme/tokens';
import { Column, Row } from '../Box';
import { Icon } from '../Icon';
import { OptionRow } from '../lists/OptionRow';
import { DimmedLayer } from '../overlays/DimmedLayer';
import { SHEET_MAX_WIDTH } from '../overlays/sheetColumn';
import { Text } from '../Text';
import { Touchable } from '../Touchable';
import { useColor } from '../useColor';

export interface DropdownOption {
  value: string;
  label: string;
}

interface DropdownFieldProps {
  label: string;
  options: readonly DropdownOption[];
  value?: string | null;
  onValueChange: (value: string) => void;
  placeholder?: string;
  disabled?: boolean;
  helperText?: string;
  /** Says beside the label that it may stay empty. */
  optionalLabel?: boolean;
}

export function DropdownField({
  label,
  options,
  value,
  onValueChange,
  placeholder = 'Choose an option...',
  disabled = false,
  helperText,
  optionalLabel = false,
}: DropdownFieldProps) {
  const [open, setOpen] = useState(false);
  const chosen = options.find((option) => option.value === value);

  function choose(option: DropdownOption) {
    onValueChange(option.value);
    setOpen(false);
  }

  return (
    <Column gap="sm" style={{ marginBottom: spacing.lg }}>
      <Row gap="sm" wrap>
        <Text size="label" weight="semiBold">
          {label}
        </Text>
        {optionalLabel && (
          <Text size="caption" color="textMuted">
            Optional
          </Text>
        )}
      </Row>
      <Selector
        label={label}
        text={chosen?.label ?? placeholder}
        empty={!chosen}
        disabled={disabled}
        open={open}
        onPress={() => setOpen(true)}
      />
      {helperText && (
        <Text size="caption" color="textMuted">
          {helperText}
        </Text>
      )}
      <Modal
        transparent
        animationType="fade"
        visible={open}
        onRequestClose={() => setOpen(false)}
        statusBarTranslucent
      >
        <OptionList
          title={label}
          options={options}
          chosen={chosen}
          onChoose={choose}
          onClose={() => setOpen(false)}
        />
      </Modal>
    </Column>
  );
}

interface SelectorProps {
  label: string;
  text: string;
  empty: boolean;
  disabled: boolean;
  open: boolean;
  onPress: () => void;
}

function Selector({ label, text, empty, disabled, open, onPress }: SelectorProps) {
  const backgroundColor = useColor('inputBackground');
  const borderColor = useColor('inputBorder');
  return (
    <Touchable
      accessibilityLabel={`${label}, ${text}`}
      aria-expanded={open}
      disabled={disabled}
      disabledOpacity={0.6}
      onPress={onPress}
      style={{
        flexDirection: 'row',
        alignItems: 'center',
        gap: spacing.sm,
        minHeight: 48,
        paddingHorizontal: spacing.md,
        paddingVertical: spacing.sm,
        borderWidth: 1,
        borderRadius: radii.sm,
        backgroundColor,
        borderColor,
      }}
    >
      <Text fill color={empty ? 'textMuted' : 'textPrimary'}>
        {text}
      </Text>
      <Icon name="chevron-down" color="textSecondary" />
    </Touchable>
  );
}

interface OptionListProps {
  title: string;
  options: readonly DropdownOption[];
  chosen?: DropdownOption;
  onChoose: (option: DropdownOption) => void;
  onClose: () => void;
}

/** A tap on anything but an option closes the list. */
function OptionList({ title, options, chosen, onChoose, onClose }: OptionListProps) {
  return (
    <DimmedLayer pad="xl" onPress={onClose}>
      <Column
        background="surface"
        radius="md"
        style={{ width: '100%', maxWidth: SHEET_MAX_WIDTH, maxHeight: 400 }}
      >
        <Text size="heading" weight="semiBold" heading={1} style={{ padding: spacing.md }}>
          {title}
        </Text>
        <FlatList
          data={options}
          keyExtractor={(option) => option.value}
          renderItem={({ item }) => (
            <OptionRow label={item.label} selected={item === chosen} onPress={() => onChoose(item)} />
          )}
          style={{ flexGrow: 0, flexShrink: 1, maxHeight: 340 }}
        />
      </Column>
    </DimmedLayer>
  );
}
