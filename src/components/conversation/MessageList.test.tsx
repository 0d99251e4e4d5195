import type { FlashListProps } from '@shopify/flash-list';
import { fireEvent, screen } from '@testing-library/react-native';
import { useImperativeHandle, type Ref } from 'react';
import { ScrollView } from 'react-native';

import { renderInApp } from '@/testing/render';

import { MessageList } from './MessageList';
import { messageOf } from './testMessage';

const mockScrollToEnd = jest.fn();
function MockList({
  ref,
  testID,
  onScroll,
  onContentSizeChange,
}: FlashListProps<unknown> & { ref: Ref<unknown> }) {
  useImperativeHandle(ref, () => ({ scrollToEnd: mockScrollToEnd }));
  return <ScrollView {...{ testID, onScroll, onContentSizeChange }} />;
}
jest.mock('@shopify/flash-list', () => ({ FlashList: MockList }));

const SCREEN = 600;

// Each place is how far the list is scrolled, and how far it could be.
test.each([
  ['follows', 'whose rows turn out smaller as many messages come', '330/330 311/441'],
  ['follows', 'who is a little above the end as many messages come', '330/330 260/330 255/900'],
  ['follows', 'who has come back to the end', '330/330 100/330 340/400'],
  ['leaves', 'who scrolls up a little at a time', '330/330 290/330 250/330 245/330'],
  ['leaves', 'who scrolls up as messages come', '330/330 290/352 250/374 245/396'],
  ['stays away from', 'who reads older messages as more of them are loaded', '330/330 100/330 1100/1330'],
])('the list %s the end for a reader %s', async (what, _, places) => {
  await renderInApp(<MessageList messages={[messageOf({})]} renderMessage={() => <></>} />);
  const list = screen.getByTestId('messages');
  for (const place of places.split(' ')) {
    const [y, end] = place.split('/').map(Number);
    const contentSize = { height: end! + SCREEN };
    fireEvent.scroll(list, {
      nativeEvent: { contentOffset: { y }, contentSize, layoutMeasurement: { height: SCREEN } },
    });
  }
  mockScrollToEnd.mockClear();
  fireEvent(list, 'contentSizeChange');
  expect(mockScrollToEnd).toHaveBeenCalledTimes(what === 'follows' ? 1 : 0);
});
