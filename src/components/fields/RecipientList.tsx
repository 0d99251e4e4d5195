import { useState } from 'react';

import { Column, Row } from '../basics/Box';
import { RemovableChip } from '../basics/RemovableChip';
import { Text } from '../basics/Text';
import { TextButton } from '../basics/TextButton';
import { useLeaveGuard } from '../forms/useLeaveGuard';
import { FramedTextField } from './TextField';

interface RecipientListProps {
  /** The addresses on the list, which the calling component keeps. */
  value: readonly string[];
  /**
   * Called with the new list. If it returns false, or a promise of false, the added addresses are put back into the field.
   */
  onChange: (addresses: string[]) => unknown;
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
  const typed = text
    .split(',')
    .map((address) => address.trim())
    .filter(Boolean);
  useLeaveGuard(typed.length > 0, {
    title: 'Leave without adding it?',
    message: `"${text.trim()}" is not on the list yet.`,
  });

  async function add() {
    if (disabled || !typed.every((address) => address.includes('@'))) return;
    setText('');
    const added = typed.filter((address) => !value.includes(address));
    if (added.length === 0 || (await onChange([...value, ...new Set(added)])) !== false) return;
    // The user may already be typing the next address, which stays behind the ones that are put back.
    setText((next) => [...added, next].filter(Boolean).join(', '));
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
          accessibilityLabel={label ?? 'Email address'}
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
          disabled={disabled || typed.length === 0}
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
