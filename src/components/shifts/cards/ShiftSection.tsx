import { useState, type ReactNode } from 'react';
import { LayoutAnimation } from 'react-native';

import { Column, Row } from '@/components/basics/Box';
import { CountBadge } from '@/components/basics/CountBadge';
import { Icon, type IconName } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import type { ColorValue } from '@/components/basics/useColor';

interface ShiftSectionProps {
  title: string;
  count?: number;
  icon?: IconName;
  iconColor?: ColorValue;
  defaultExpanded?: boolean;
  /** Shown in place of the children when the count is 0. */
  emptyMessage?: string;
  children?: ReactNode;
}

/** Shifts under a title that folds them away. */
export function ShiftSection({
  title,
  count,
  icon,
  iconColor = 'textPrimary',
  defaultExpanded = true,
  emptyMessage,
  children,
}: ShiftSectionProps) {
  const [isOpen, setOpen] = useState(defaultExpanded);
  function toggle() {
    LayoutAnimation.configureNext(LayoutAnimation.Presets.easeInEaseOut);
    setOpen(!isOpen);
  }
  return (
    <Column gap="sm">
      <Touchable aria-expanded={isOpen} onPress={toggle}>
        <Row gap="sm">
          {icon && <Icon name={icon} color={iconColor} />}
          <Text shrink capitals size="label" weight="bold">
            {title}
          </Text>
          {count === 0 ? <Text color="textQuiet">0</Text> : count && <CountBadge count={count} />}
          <Row fill justify="end">
            <Icon name={isOpen ? 'chevron-up' : 'chevron-down'} color="textQuiet" />
          </Row>
        </Row>
      </Touchable>
      {isOpen && (count === 0 && emptyMessage ? <Text color="textQuiet">{emptyMessage}</Text> : children)}
    </Column>
  );
}
