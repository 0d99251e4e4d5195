import { spacing } from '@/theme/tokens';

import { Row } from '../basics/Box';
import { Icon } from '../basics/Icon';
import { Touchable } from '../basics/Touchable';
import { useColor } from '../basics/useColor';
import { WholeWords } from '../basics/WholeWords';

interface OptionRowProps {
  label: string;
  selected: boolean;
  onPress: () => void;
  /** Several options can be chosen at the same time. */
  isOneOfMany?: boolean;
}

/** One of the options of a list. */
export function OptionRow({ label, selected, onPress, isOneOfMany = false }: OptionRowProps) {
  const backgroundColor = useColor('card');
  return (
    <Touchable
      accessibilityRole={isOneOfMany ? 'checkbox' : 'radio'}
      aria-checked={selected}
      onPress={onPress}
      style={[{ minHeight: 52, padding: spacing.md }, selected && !isOneOfMany && { backgroundColor }]}
    >
      <Row gap="sm">
        <WholeWords
          fill
          color={selected ? 'primary' : 'textPrimary'}
          weight={selected ? 'semiBold' : 'regular'}
        >
          {label}
        </WholeWords>
        {isOneOfMany ? (
          <ChosenMark isChosen={selected} />
        ) : (
          selected && <Icon name="checkmark" color="primary" />
        )}
      </Row>
    </Touchable>
  );
}

/** The mark at the end of each row in a list in which several rows can be chosen. */
export function ChosenMark({ isChosen }: { isChosen: boolean }) {
  return isChosen ? (
    <Icon name="checkmark-circle" size={26} color="accent" />
  ) : (
    <Icon name="ellipse-outline" size={26} color="textMuted" />
  );
}
