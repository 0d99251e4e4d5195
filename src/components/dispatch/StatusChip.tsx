import { inkOn } from '@/theme/ink';

import { Row } from '../basics/Box';
import { Text } from '../basics/Text';
import { Touchable } from '../basics/Touchable';

interface StatusChipProps {
  label: string;
  /** The color of the status that a tap sets. */
  color: string;
  textColor: string;
  /** Larger, for the next step that matters most. */
  isLarge?: boolean;
  onPress: () => void;
  disabled?: boolean;
  /** What a screen reader says in place of the label. */
  accessibilityLabel?: string;
}

/** A button that sets a status, in the status's color. */
export function StatusChip({ label, color, textColor, isLarge = false, ...button }: StatusChipProps) {
  return (
    <Touchable {...button}>
      <Row
        padX={isLarge ? 'md' : 12}
        justify="center"
        background={color as `#${string}`}
        radius="sm"
        style={{ minHeight: isLarge ? 60 : 44 }}
      >
        <Text shrink size={isLarge ? 'action' : 'label'} weight="bold" color={inkOn(color, textColor)}>
          {label}
        </Text>
      </Row>
    </Touchable>
  );
}
