/*
 * Draws a titled sheet that slides over a form, and the rows to choose from in it. The sheet keeps
 * no state: the caller decides when it is visible, and a row only reports that it was pressed.
 * Closing after a choice is therefore up to the caller's `onPress`.
 */
import type { ReactNode } from 'react';
import { ScrollView } from 'react-native';

import { Column, Row } from '@/components/basics/Box';
import { Icon, type IconName } from '@/components/basics/Icon';
import { IconButton } from '@/components/basics/IconButton';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import type { ColorValue } from '@/components/basics/useColor';
import { RisingSheet } from '@/components/overlays/RisingSheet';
import { spacing } from '@/theme/tokens';

interface ChoiceSheetProps {
  title: string;
  visible: boolean;
  onClose: () => void;
  /**
   * The limit handed to `RisingSheet`, 70% unless given.
   */
  mostHeight?: `${number}%`;
  /** Some `ChoiceRow`s. */
  children: ReactNode;
}

/** A sheet with a few choices. */
export function ChoiceSheet({ title, visible, onClose, mostHeight = '70%', children }: ChoiceSheetProps) {
  // The title and the close button stand outside the scroll view, so they stay in place while the
  // rows scroll. `flexShrink` lets a long list give way to the sheet's limit and scroll instead of
  // running past it.
  return (
    <RisingSheet visible={visible} onClose={onClose} mostHeight={mostHeight}>
      <Row gap="sm" style={{ paddingLeft: spacing.md, paddingRight: spacing.sm }}>
        <Text fill size="title" weight="semiBold" heading={1}>
          {title}
        </Text>
        <IconButton icon="close" label="Close" color="textSecondary" onPress={onClose} />
      </Row>
      <ScrollView style={{ flexShrink: 1 }} contentContainerStyle={{ paddingBottom: spacing.md }}>
        {children}
      </ScrollView>
    </RisingSheet>
  );
}

interface ChoiceRowProps {
  label: string;
  hint?: string;
  icon?: IconName;
  /** Shows in the icon's place, such as an emoji. */
  sign?: string;
  /**
   * Tints the icon, the label and the check mark. The hint and the chevron stay secondary.
   */
  color?: ColorValue;
  /** Left out if the row isn't one of a radio group. */
  isChosen?: boolean;
  onPress: () => void;
}

/**
 * `isChosen` has three states. Undefined makes a button with a chevron, for a row that leads on to
 * something; false makes an unchecked radio with nothing at its end; true makes a checked radio
 * with a check mark and a bolder label. Passing false for a plain action would thus announce it as
 * a radio.
 */
export function ChoiceRow({
  label,
  hint,
  icon,
  sign,
  color = 'textPrimary',
  isChosen,
  onPress,
}: ChoiceRowProps) {
  return (
    <Touchable
      accessibilityRole={isChosen === undefined ? 'button' : 'radio'}
      aria-checked={isChosen}
      onPress={onPress}
      style={{ minHeight: 60, paddingHorizontal: spacing.md, paddingVertical: spacing.sm }}
    >
      <Row gap="md">
        {icon && <Icon name={icon} size={24} color={color} />}
        {sign && (
          <Text size="title" aria-hidden>
            {sign}
          </Text>
        )}
        <Column fill gap={2}>
          <Text size="action" weight={isChosen ? 'semiBold' : 'medium'} color={color}>
            {label}
          </Text>
          {hint && (
            <Text size="label" color="textSecondary">
              {hint}
            </Text>
          )}
        </Column>
        {isChosen === undefined ? (
          <Icon name="chevron-forward" color="textSecondary" />
        ) : (
          isChosen && <Icon name="checkmark" size={26} color={color} />
        )}
      </Row>
    </Touchable>
  );
}
