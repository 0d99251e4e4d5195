import type { ReactNode } from 'react';

import { Column, Row } from './Box';
import { Icon, type IconName } from './Icon';
import { Text } from './Text';
import type { ColorValue } from './useColor';
import { useTextRoom } from './useTextRoom';

export interface SectionTitleProps {
  title: string;
  /** A text right after the title. */
  mark?: ReactNode;
  icon?: IconName;
  /** The color of the title, where the section has one of its own. */
  color?: ColorValue;
  /** The color of the icon, unless it is the same as the title's. */
  iconColor?: ColorValue;
  /** At the end of the line, such as a TextButton or a CountBadge. */
  action?: ReactNode;
}

/** The width of a capital letter, rather too wide than too narrow. */
const LETTER_WIDTH = 11;

/** Names a part of a screen or of a card. */
export function SectionTitle({
  title,
  mark,
  icon,
  color = 'textSecondary',
  iconColor = color,
  action,
}: SectionTitleProps) {
  const longestWord = Math.max(...title.split(' ').map(({ length }) => length));
  const room = useTextRoom(longestWord * LETTER_WIDTH + (icon ? 26 : 0));
  return (
    <Row wrap gap="sm">
      <Row gap="sm" style={room}>
        {icon && <Icon name={icon} size={18} color={iconColor} />}
        <Text fill capitals size="label" weight="semiBold" color={color} heading={2}>
          {title}
          {mark}
        </Text>
      </Row>
      {action}
    </Row>
  );
}

export interface SectionProps extends SectionTitleProps {
  /** Under the title: what it is about, or what to do. */
  hint?: string;
  children: ReactNode;
}

/** A part of a screen under its title. */
export function Section({ hint, children, ...title }: SectionProps) {
  return (
    <Column gap="sm">
      <SectionTitle {...title} />
      {hint && (
        <Text size="label" color="textSecondary">
          {hint}
        </Text>
      )}
      {children}
    </Column>
  );
}
