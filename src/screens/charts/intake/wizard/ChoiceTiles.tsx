/*
 * Draws a single-choice question as large tappable cards and reports the key of the pressed one.
 * The parent holds the answer: a press goes out through the callback, and the highlight moves when
 * the parent renders again with the new value. Each card receives its looks and a ready press
 * handler, so it needs no knowledge of its own key.
 */
import { Column, Row } from '@/components/basics/Box';
import { Icon, type IconName } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { TouchableChoice } from '@/components/basics/TouchableChoice';
import { colors, spacing } from '@/theme/tokens';

interface Tile<Key> {
  key: Key;
  label: string;
  icon: IconName;
  description?: string;
}

interface ChoiceTilesProps<Key> {
  /** The question, for screen readers. */
  label: string;
  options: readonly Tile<Key>[];
  /**
   * Typed as a plain string, so an unanswered value that matches no tile's key is accepted and
   * leaves the tiles unselected.
   */
  value: string;
  onChoose: (key: Key) => void;
}

/** A few answers as large cards, two side by side. */
export function ChoiceTiles<Key extends string>({ label, options, value, onChoose }: ChoiceTilesProps<Key>) {
  return (
    <Row wrap align="stretch" gap="sm" role="radiogroup" aria-label={label}>
      {options.map(({ key, ...looks }) => (
        <ChoiceTile key={key} {...looks} isChosen={key === value} onPress={() => onChoose(key)} />
      ))}
    </Row>
  );
}

/**
 * `key` is left out because React keeps that prop for itself and doesn't pass it to the component.
 */
interface ChoiceTileProps extends Omit<Tile<string>, 'key'> {
  isChosen: boolean;
  onPress: () => void;
}

/**
 * A basis of 40% with room to grow puts two tiles in a row, as three would need 120%. A tile left
 * alone in the last row stretches over its full width.
 */
function ChoiceTile({ label, icon, description, isChosen, onPress }: ChoiceTileProps) {
  return (
    <TouchableChoice
      isChosen={isChosen}
      look="faint"
      onPress={onPress}
      style={{ flexGrow: 1, flexBasis: '40%', minHeight: 96, padding: spacing.md }}
    >
      <Column align="center" gap="xs">
        <Icon name={icon} size={30} color={isChosen ? colors.hvRed : 'iconSecondary'} />
        <Text size="action" weight="semiBold" align="center" color={isChosen ? colors.hvRed : 'textPrimary'}>
          {label}
        </Text>
        {description && (
          <Text size="note" align="center" color="textSecondary">
            {description}
          </Text>
        )}
      </Column>
      {isChosen && (
        <Column style={{ position: 'absolute', top: spacing.sm, right: spacing.sm }}>
          <Icon name="checkmark-circle" size={22} color={colors.hvRed} />
        </Column>
      )}
    </TouchableChoice>
  );
}
