import { tint } from './tint';

test.each([
  ['#C22026', '#C2202618'],
  ['#123', '#11223318'],
  ['#C22026FF', '#C2202618'],
])('%s', (color, expected) => expect(tint(color, '18')).toBe(expected));
