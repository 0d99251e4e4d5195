import { listLines } from './listLines';

const draw = (items: string, columns: number, headingOf?: (item: string) => string) =>
  listLines([...items], { keyOf: (item) => item, columns, headingOf }).map((line) =>
    'heading' in line
      ? `# ${line.heading}`
      : `${line.isFirst ? '[' : ' '}${line.items.join('')}${line.isLast ? ']' : ''}`,
  );

test('items stand below the heading that they share, side by side, and each group is a card of its own', () => {
  expect(draw('abc', 1)).toEqual(['[a', ' b', ' c]']);
  expect(draw('abcDE', 2, (item) => (item < 'a' ? 'large' : 'small'))).toEqual([
    '# small',
    '[ab',
    ' c]',
    '# large',
    '[DE]',
  ]);
  expect(draw('', 2)).toEqual([]);
});
