/*
 * Draws one support item in an editor's list, with a handle for moving it, a pressable title and
 * subtitle, and a delete button. Pressing, deleting and moving are kept apart: the first two go to
 * the caller, while the move comes from the surrounding list's hook.
 */
import type { SupportItem } from '@/api/support/items';
import { Column } from '@/components/basics/Box';
import { Card } from '@/components/basics/Card';
import { Icon } from '@/components/basics/Icon';
import { IconButton } from '@/components/basics/IconButton';
import { Text } from '@/components/basics/Text';
import { WholeWords } from '@/components/basics/WholeWords';
import { Touchable } from '@/components/basics/Touchable';
import { MoveHandle, useRowMove } from '@/components/lists/MovableLines';
import { colors } from '@/theme/tokens';

interface EditedItemRowProps {
  item: SupportItem;
  onPress: () => void;
  onDelete: () => void;
}

export function EditedItemRow({ item: { title, subtitle }, onPress, onDelete }: EditedItemRowProps) {
  // May be missing, hence the `?.`: the row then keeps its plain border and a long press starts no
  // drag. During a move the border turns red.
  const move = useRowMove();
  return (
    <Card isRow pad={0} gap={0} border={move?.isActive ? colors.hvRed : true}>
      <MoveHandle name={title} />
      <Touchable onPress={onPress} onLongPress={move?.drag} style={{ flex: 1, minHeight: 60 }}>
        <Column gap={2} padY="sm">
          <WholeWords weight="medium">{title}</WholeWords>
          {subtitle !== null && (
            <Text size="note" color="textSecondary" numberOfLines={2}>
              {subtitle}
            </Text>
          )}
        </Column>
      </Touchable>
      <IconButton icon="trash-outline" label="Delete item" color="destructive" onPress={onDelete} />
      <Column style={{ paddingRight: 12 }}>
        <Icon name="chevron-forward" color="textQuiet" />
      </Column>
    </Card>
  );
}
