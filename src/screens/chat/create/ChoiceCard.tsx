import { tint } from '../../../theme/tint';
import { radii, spacing } from '../../../theme/tokens';
import { Column, Row } from '../../../components/basics/Box';
import { Icon, type IconName } from '../../../components/basics/Icon';
import { Text } from '../../../components/basics/Text';
import { Touchable } from '../../../components/basics/Touchable';
import { useColor } from '../../../components/basics/useColor';

interface ChoiceCardProps {
  icon: IconName;
  label: string;
  description: string;
  isChosen: boolean;
  onPress: () => void;
}

/** One of a few kinds, with what it means. */
export function ChoiceCard({ icon, label, description, isChosen, onPress }: ChoiceCardProps) {
  const primary = useColor('primary');
  const quiet = useColor('cardBorder');
  const surface = useColor('surface');
  return (
    <Touchable
      accessibilityRole="radio"
      accessibilityLabel={`${label}, ${description}`}
      aria-checked={isChosen}
      onPress={onPress}
      style={{
        // The thicker line takes its room from the inside, so that nothing moves.
        padding: isChosen ? spacing.md - 1 : spacing.md,
        borderWidth: isChosen ? 2 : 1,
        borderColor: isChosen ? primary : quiet,
        borderRadius: radii.md,
        backgroundColor: isChosen ? tint(primary, '14') : surface,
      }}
    >
      <Row gap="md" align="start">
        <Icon name={icon} size={26} color={isChosen ? 'primary' : 'iconSecondary'} />
        <Column fill gap="xs">
          <Text weight="semiBold" color={isChosen ? 'primary' : 'textPrimary'}>
            {label}
          </Text>
          <Text size="note" color="textSecondary">
            {description}
          </Text>
        </Column>
        {isChosen && <Icon name="checkmark-circle" color="primary" />}
      </Row>
    </Touchable>
  );
}
