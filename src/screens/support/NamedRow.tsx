/*
 * Makes a list row that is pressable as a whole, is read out under one given name, and ends in a
 * chevron.
 */
import { Icon } from '@/components/basics/Icon';
import { Touchable } from '@/components/basics/Touchable';
import { RowContent, type ListRowProps } from '@/components/lists/ListRow';

/**
 * `right` is left out because the chevron takes that place.
 */
interface NamedRowProps extends Omit<ListRowProps, 'onPress' | 'right'> {
  /** What a screen reader says in place of the row's texts. */
  name: string;
  onPress: () => void;
}

export function NamedRow({ name, onPress, ...content }: NamedRowProps) {
  return (
    <Touchable accessibilityLabel={name} onPress={onPress}>
      <RowContent {...content} right={<Icon name="chevron-forward" color="textQuiet" />} />
    </Touchable>
  );
}
