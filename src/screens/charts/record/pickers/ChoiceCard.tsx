/*
 * Draws a tappable card with a title, an optional icon, hint and badge, and a mark once it is
 * chosen. It keeps no state: the caller passes `isChosen` and changes it in answer to `onPress`.
 * With `isOneOfMany` the card is a checkbox instead of a radio button, for screen readers and for
 * the eye, since an unchosen checkbox shows an empty circle and an unchosen radio button shows no
 * mark.
 */
import type { ReactNode } from 'react';

import { Column, Row } from '../../../../components/basics/Box';
import { Icon, type IconName } from '../../../../components/basics/Icon';
import { Text } from '../../../../components/basics/Text';
import { Touchable } from '../../../../components/basics/Touchable';
import { useColor } from '../../../../components/basics/useColor';
import { tint } from '../../../../theme/tint';
import { colors, radii, spacing } from '../../../../theme/tokens';

interface ChoiceCardProps {
  title: string;
  /**
   * Gives way to any `left` that isn't null or undefined, so even a `left` of false keeps the icon
   * away.
   */
  icon?: IconName;
  /** In the icon's place. */
  left?: ReactNode;
  /** Under the title, such as another name of the same thing. */
  hint?: ReactNode;
  /** Beside the title. */
  badge?: ReactNode;
  isChosen: boolean;
  /** Others can be chosen beside it. */
  isOneOfMany?: boolean;
  onPress: () => void;
}

/** One of the things that a picker offers, large enough for gloves. */
export function ChoiceCard({
  title,
  icon,
  left,
  hint,
  badge,
  isChosen,
  isOneOfMany,
  onPress,
}: ChoiceCardProps) {
  // The ground and the border go into a plain style object, where a theme name such as 'surface'
  // means nothing, so they are resolved here. `Text` and `Icon` take the names as they are.
  const ground = useColor('surface');
  const line = useColor('cardBorder');
  const ink = isChosen ? colors.hvRed : 'textPrimary';
  return (
    <Touchable
      accessibilityRole={isOneOfMany ? 'checkbox' : 'radio'}
      aria-checked={isChosen}
      onPress={onPress}
      style={{
        minHeight: 60,
        paddingHorizontal: spacing.md,
        paddingVertical: spacing.sm,
        borderWidth: 1,
        borderRadius: radii.md,
        borderColor: isChosen ? colors.hvRed : line,
        backgroundColor: isChosen ? tint(colors.hvRed, '10') : ground,
      }}
    >
      <Row gap="md">
        {left ?? (icon && <Icon name={icon} size={24} color={isChosen ? colors.hvRed : 'iconSecondary'} />)}
        <Column fill gap={2}>
          <Row wrap gap="sm">
            <Text shrink size="action" weight="medium" color={ink}>
              {title}
            </Text>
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
          <Icon name="checkmark-circle" size={26} color={colors.hvRed} />
        ) : (
          isOneOfMany && <Icon name="ellipse-outline" size={26} color="textMuted" />
        )}
      </Row>
    </Touchable>
  );
}
