/*
 * Renders whole Markdown sources through MarkdownBody and checks what a reader would see and where
 * presses lead. The first test covers the kinds of blocks and links, the second nesting far beyond
 * the limit.
 */
import { fireEvent, screen } from '@testing-library/react-native';
import { Linking } from 'react-native';

import { renderInApp } from '@/testing/render';

import { MarkdownBody } from './MarkdownBody';

jest.mock('expo-linking', () => ({ openURL: jest.fn(async () => true) }));

test('HTML shows as it was typed, and a link only leads where people go', async () => {
  const openUrl = jest.spyOn(Linking, 'openURL').mockResolvedValue(true);
  const source = [
    '# Title',
    '<script>alert(1)</script>',
    '1. one\n2. **two**',
    '| a | b |\n|---|---|\n| 1 | 2 |',
    '[Call](TEL:2125550104) [Run](javascript:alert) [Near](/here)',
  ].join('\n\n');
  await renderInApp(<MarkdownBody source={source} />);
  expect(screen.getByRole('header', { name: 'Title' })).toBeOnTheScreen();
  expect(screen.getByText('<script>alert(1)</script>')).toBeOnTheScreen();
  for (const text of ['2.', 'two', 'b', '1']) expect(screen.getByText(text)).toBeOnTheScreen();

  // "Call" is pressed last and must be the sole entry, so an address opened by "Run" or "Near"
  // would show up in the list too.
  for (const name of ['Run', 'Near', 'Call']) fireEvent.press(screen.getByText(name));
  expect(openUrl.mock.calls).toEqual([['TEL:2125550104']]);
});

// The words are matched by a pattern, because beyond the limit they stand in one text with the
// leftover marks.
test.each([
  ['quotes', `${'>'.repeat(500)} Stay calm`],
  ['more quotes than can be read', `${'>'.repeat(5000)} Stay calm`],
  ['emphases', `${'*a '.repeat(500)}Stay calm${'*'.repeat(500)}`],
])('%s in each other still show what they say', async (_, source) => {
  await renderInApp(<MarkdownBody source={source} />);
  expect(screen.getAllByText(/Stay calm/).length).toBeGreaterThan(0);
});
