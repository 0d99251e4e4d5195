/*
 * Draws one tappable answer as a bordered row: an icon in a disc, a title over a subtitle, and a
 * chevron. The texts serve both the eye and the screen reader, and the press goes straight to the
 * caller, as the row keeps no state.
 */
import { Column, Row } from '../../../../components/basics/Box';
import { Icon, type IconName } from '../../../../components/basics/Icon';
import { IconDisc } from '../../../../components/basics/IconDisc';
import { Text } from '../../../../components/basics/Text';
import { Touchable } from '../../../../components/basics/Touchable';
import { useColor, type ColorValue } from '../../../../components/basics/useColor';
import { radii, spacing } from '../../../../theme/tokens';

/**
 * Leaves out `onPress`, so a choice can be written down as plain data and joined with its handler
 * where it is drawn.
 */
export interface Choice {
  icon: IconName;
  /**
   * Also the accessibility label, so it must make sense when heard alone.
   */
  title: string;
  /**
   * Also the accessibility hint, so it should say what follows from the choice.
   */
  subtitle: string;
  /**
   * Colors only the icon's disc. The texts, the border and the chevron look the same for each
   * choice.
   */
  color: ColorValue;
}

/** One of a few answers, with what it brings about. */
export function ChoiceRow({ icon, title, subtitle, color, onPress }: Choice & { onPress: () => void }) {
  const backgroundColor = useColor('card');
  const borderColor = useColor('cardBorder');
  return (
    <Touchable
      accessibilityLabel={title}
      accessibilityHint={subtitle}
      onPress={onPress}
      style={{ borderWidth: 1, borderRadius: radii.md, padding: spacing.md, backgroundColor, borderColor }}
    >
      <Row gap={12}>
        <IconDisc icon={icon} color={color} size={40} />
        <Column fill gap={2}>
          <Text size="action" weight="semiBold">
            {title}
          </Text>
          <Text size="label" color="textQuiet">
            {subtitle}
          </Text>
        </Column>
        <Icon name="chevron-forward" color="textQuiet" />
      </Row>
    </Touchable>
  );
}
