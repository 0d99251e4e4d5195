import type { ReactNode } from 'react';

import { colors, spacing } from '@/theme/tokens';

import { Column, Row } from '../basics/Box';
import { Icon, type IconName } from '../basics/Icon';
import { Text } from '../basics/Text';
import { WholeWords } from '../basics/WholeWords';
import { TouchableChoice, type TouchableChoiceProps } from '../basics/TouchableChoice';

export interface ChoiceCardProps extends Omit<TouchableChoiceProps, 'look' | 'style' | 'children'> {
  title: string;
  icon?: IconName;
  /** In the icon's place. */
  left?: ReactNode;
  /** Under the title, such as another name of the same thing. */
  hint?: ReactNode;
  /** Beside the title. */
  badge?: ReactNode;
  /** Several cards can be chosen at once. */
  isOneOfMany?: boolean;
}

/** A card for one of several things to choose from, large enough for gloves. */
export function ChoiceCard({
  title,
  icon,
  left,
  hint,
  badge,
  isOneOfMany,
  color = colors.hvRed,
  ...frame
}: ChoiceCardProps) {
  const { isChosen } = frame;
  // `WholeWords` takes all the room in its row. A badge must follow right after the title.
  const Title = badge ? Text : WholeWords;
  return (
    <TouchableChoice
      accessibilityRole={isOneOfMany ? 'checkbox' : 'radio'}
      look="faint"
      color={color}
      style={{ minHeight: 60, paddingHorizontal: spacing.md, paddingVertical: spacing.sm }}
      {...frame}
    >
      <Row gap="md">
        {left ?? (icon && <Icon name={icon} size={24} color={isChosen ? color : 'iconSecondary'} />)}
        <Column fill gap={2}>
          <Row wrap gap="sm">
            <Title
              size="action"
              weight="medium"
              color={isChosen ? color : 'textPrimary'}
              style={{ flexGrow: badge ? 0 : 1, flexShrink: 1, minWidth: 0 }}
            >
              {title}
            </Title>
            {badge}
          </Row>
          {typeof hint === 'string' ? (
            <Text size="note" color="textSecondary">
              {hint}
            </Text>
          ) : (
            hint
          )}
        </Column>
        {isChosen ? (
          <Icon name="checkmark-circle" size={26} color={color} />
        ) : (
          isOneOfMany && <Icon name="ellipse-outline" size={26} color="textMuted" />
        )}
      </Row>
    </TouchableChoice>
  );
}
