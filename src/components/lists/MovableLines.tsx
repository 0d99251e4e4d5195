import { createContext, useContext, useRef, useState, type ReactElement, type ReactNode } from 'react';
import type { FlatListProps } from 'react-native';
import { Gesture, GestureHandlerRootView } from 'react-native-gesture-handler';
import ReorderableList, {
  reorderItems,
  useIsActive,
  useReorderableDrag,
} from 'react-native-reorderable-list';

import { showAlert } from '@/services/alert';

import { IconButton } from '../basics/IconButton';
import type { ListLine } from './listLines';
import { useStillPage } from './useStillPage';

/** Dragging begins just after a long press. Before that, the finger scrolls the list, or pulls it down to load it again. */
const DRAGGED_AFTER_MS = 520;

interface RowMove {
  /** Takes the row along with the finger. Call it on a long press. */
  drag: () => void;
  /** Whether the row is being dragged. */
  isActive: boolean;
  /** Undefined if the row can't be moved that way. */
  moveUp?: () => void;
  moveDown?: () => void;
  moveFirst?: () => void;
}

const RowMoveContext = createContext<RowMove | null>(null);

/** How the row around this component can be moved; null in lists with a fixed order. */
export const useRowMove = () => useContext(RowMoveContext);

/** The grip of a row that can be moved. People who can't drag tap it, and are asked where the row should go. */
export function MoveHandle({ name, isInLine }: { name: string; isInLine?: boolean }) {
  const move = useRowMove();
  if (!move) return null;
  const { moveFirst, moveUp, moveDown } = move;
  return (
    <IconButton
      icon="reorder-three"
      label={`Move ${name}`}
      color="textSecondary"
      isInLine={isInLine}
      onLongPress={move.drag}
      onPress={() =>
        showAlert('Move', name, [
          ...(moveFirst ? [{ text: 'To the top', onPress: moveFirst }] : []),
          ...(moveUp ? [{ text: 'Up', onPress: moveUp }] : []),
          ...(moveDown ? [{ text: 'Down', onPress: moveDown }] : []),
          { text: 'Cancel', style: 'cancel' },
        ])
      }
    />
  );
}

interface MovableLinesProps<Item> extends Omit<
  FlatListProps<ListLine<Item>>,
  'data' | 'renderItem' | 'onScroll' | 'CellRendererComponent'
> {
  data: ListLine<Item>[] | undefined;
  renderItem: (info: { item: ListLine<Item> }) => ReactElement;
  onMove: (item: Item, after: Item | null) => void;
}

/** A list of lines with one item each, which can be dragged or moved step by step. */
export function MovableLines<Item>({ data = [], renderItem, onMove, ...list }: MovableLinesProps<Item>) {
  const [panGesture] = useState(() => Gesture.Pan().activateAfterLongPress(DRAGGED_AFTER_MS));

  const draggedKey = useRef<string>(undefined);
  /**
   * After a drop, the list puts its rows in their places only if it gets another array of lines. A drop that moves nothing
   * flips this, so that the list gets one.
   */
  const [isDropIdle, setDropIdle] = useState(false);
  const lines = isDropIdle ? [...data] : data;

  /** Finds the dropped line by its key, since somebody else may have moved or deleted lines while it was held. */
  function drop(to: number): void {
    const from = data.findIndex(({ key }) => key === draggedKey.current);
    const isMoved = from >= 0 && move(from, Math.min(to, data.length - 1));
    if (!isMoved) setDropIdle((wasIdle) => !wasIdle);
  }

  function move(from: number, to: number): boolean {
    const moved = itemOf(data[from]);
    const before = itemOf(reorderItems(data, from, to)[to - 1]);
    if (!moved || from === to) return false;
    onMove(moved, before ?? null);
    return true;
  }

  return (
    <GestureHandlerRootView>
      <ReorderableList
        {...list}
        data={lines}
        shouldUpdateActiveItem
        panGesture={panGesture}
        onReorder={({ to }) => drop(to)}
        renderItem={({ item, index }) => (
          <MovableRow
            onDrag={() => (draggedKey.current = item.key)}
            moveFirst={index > 1 ? () => void move(index, 0) : undefined}
            moveUp={index > 0 ? () => void move(index, index - 1) : undefined}
            moveDown={index < data.length - 1 ? () => void move(index, index + 1) : undefined}
          >
            {renderItem({ item })}
          </MovableRow>
        )}
      />
    </GestureHandlerRootView>
  );
}

interface MovableRowProps extends Omit<RowMove, 'drag' | 'isActive'> {
  onDrag: () => void;
  children: ReactNode;
}

function MovableRow({ onDrag, children, ...steps }: MovableRowProps) {
  const startDrag = useReorderableDrag();
  const drag = () => {
    onDrag();
    startDrag();
  };
  const isActive = useIsActive();
  useStillPage(isActive);
  return <RowMoveContext.Provider value={{ drag, isActive, ...steps }}>{children}</RowMoveContext.Provider>;
}

const itemOf = <Item,>(line: ListLine<Item> | undefined): Item | undefined =>
  line && 'items' in line ? line.items[0] : undefined;
