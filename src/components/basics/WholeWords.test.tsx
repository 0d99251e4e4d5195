import { fireEvent, screen } from '@testing-library/react-native';
import { Dimensions, StyleSheet } from 'react-native';

import { renderInApp } from '@/testing/render';

import { WholeWords } from './WholeWords';

test.each([
  ['fits', 'Open Shifts', 1, 138, 17],
  ['grows as far as its longest word allows', 'Unpublished by Venue', 2, 138, 21],
  ['grows in full where there is room', 'Unpublished by Venue', 2, 300, 34],
  ['gives up on a word that is too long at any size', 'Donaudampfschifffahrt Ahoy', 2, 138, 34],
])('a title %s', async (_, title, fontScale, room, shown) => {
  const window = { width: 320, height: 568, scale: 2, fontScale };
  Dimensions.set({ window, screen: window });
  await renderInApp(<WholeWords size="action">{title}</WholeWords>);
  fireEvent(screen.getByText(title), 'layout', { nativeEvent: { layout: { width: room } } });
  const { fontSize } = StyleSheet.flatten(screen.getByText(title).props.style);
  expect(Math.round(fontSize * fontScale)).toBe(shown);
});
