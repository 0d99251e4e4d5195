import { inkOn } from '@/theme/ink';

import { Row } from '../basics/Box';
import { Text } from '../basics/Text';
import { Touchable } from '../basics/Touchable';

interface StatusChipProps {
  label: string;
  /** Of the status that it sets. */
  color: string;
  textColor: string;
  /** For what matters most of all that can be done. */
  isLarge?: boolean;
  onPress: () => void;
  disabled?: boolean;
  /** What a screen reader says in place of the label. */
  accessibilityLabel?: string;
}

/** Sets a status: a word or two on its full colour. */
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
