import { FlatList, type FlatListProps } from 'react-native';

/** Dragging is native code, so rows can't be dragged in tests. Tests move them by tapping their grips. */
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
