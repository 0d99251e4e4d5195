import type { FlashListProps } from '@shopify/flash-list';
import { useImperativeHandle, type Ref } from 'react';
import { FlatList } from 'react-native';

/** Draws every row: without a layout in tests, the list couldn't tell which rows are visible. */
export function FlashList<Item>({
  ref,
  maintainVisibleContentPosition: _,
  ...list
}: FlashListProps<Item> & { ref?: Ref<unknown> }) {
  useImperativeHandle(ref, () => ({ scrollToEnd: async () => {}, scrollToItem: async () => {} }));
  return (
    <FlatList
      {...(list as object)}
      data={list.data}
      renderItem={list.renderItem as never}
      initialNumToRender={1000}
    />
  );
}
