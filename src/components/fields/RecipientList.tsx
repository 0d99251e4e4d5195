import { useState } from 'react';

import { Column, Row } from '../basics/Box';
import { RemovableChip } from '../basics/RemovableChip';
import { Text } from '../basics/Text';
import { TextButton } from '../basics/TextButton';
import { useLeaveGuard } from '../forms/useLeaveGuard';
import { FramedTextField } from './TextField';

interface RecipientListProps {
  /** The caller keeps it. */
  value: readonly string[];
  onChange: (addresses: string[]) => void;
  disabled?: boolean;
  placeholder?: string;
  label?: string;
}

/** Mail addresses, entered one after the other. */
export function RecipientList({
  value,
  onChange,
  disabled = false,
  placeholder = 'name@sentrova.com',
  label,
}: RecipientListProps) {
  const [text, setText] = useState('');
  const typed = text.trim();
  useLeaveGuard(typed !== '', {
    title: 'Leave without adding it?',
    message: `"${typed}" is not on the list yet.`,
  });

  function add() {
    if (disabled || !typed.includes('@')) return;
    if (!value.includes(typed)) onChange([...value, typed]);
    setText('');
  }

  return (
    <Column gap="sm">
      {label && (
        <Text size="label" weight="semiBold">
          {label}
        </Text>
      )}
      <Row gap="sm">
        <FramedTextField
          accessibilityLabel={label ?? 'Mail address'}
          placeholder={placeholder}
          value={text}
          onChangeText={setText}
          onSubmitEditing={add}
          submitBehavior="submit"
          editable={!disabled}
          keyboardType="email-address"
          autoCapitalize="none"
          autoCorrect={false}
          returnKeyType="done"
          style={[{ flex: 1, minWidth: 0 }, disabled && { opacity: 0.6 }]}
        />
        <TextButton
          label="Add"
          disabled={disabled || !typed}
          onPress={add}
          style={{ paddingHorizontal: 12 }}
        />
      </Row>
      {value.length > 0 && (
        <Row wrap gap="sm">
          {value.map((address, index) => (
            <RemovableChip
              key={`${index} ${address}`}
              label={address}
              onRemove={disabled ? undefined : () => onChange(value.filter((other) => other !== address))}
            />
          ))}
        </Row>
      )}
    </Column>
  );
}
