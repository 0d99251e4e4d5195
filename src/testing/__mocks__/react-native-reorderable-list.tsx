import { FlatList, type FlatListProps } from 'react-native';

/** Dragging is native code: the rows stand still, and are moved by their grips. */
export default function ReorderableList<Item>({ data, ...list }: FlatListProps<Item>) {
  return <FlatList {...list} data={data} />;
}

export const useReorderableDrag = () => () => {};
export const useIsActive = () => false;

export function reorderItems<Item>(items: readonly Item[], from: number, to: number): Item[] {
  const others = items.filter((_, index) => index !== from);
  others.splice(to, 0, items[from]!);
  return others;
}
