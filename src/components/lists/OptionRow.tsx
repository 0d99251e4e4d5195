import { spacing } from '../../theme/tokens';
import { Row } from '../Box';
import { Icon } from '../Icon';
import { Text } from '../Text';
import { Touchable } from '../Touchable';
import { useColor } from '../useColor';

interface OptionRowProps {
  label: string;
  selected: boolean;
  onPress: () => void;
}

/** One of the options of a list from which one is chosen. */
export function OptionRow({ label, selected, onPress }: OptionRowProps) {
  const backgroundColor = useColor('card');
  return (
    <Touchable
      accessibilityRole="radio"
      aria-checked={selected}
      onPress={onPress}
      style={[{ minHeight: 52, padding: spacing.md }, selected && { backgroundColor }]}
    >
      <Row gap="sm">
        <Text fill color={selected ? 'primary' : 'textPrimary'} weight={selected ? 'semiBold' : 'regular'}>
          {label}
        </Text>
        {selected && <Icon name="checkmark" color="primary" />}
      </Row>
    </Touchable>
  );
}
