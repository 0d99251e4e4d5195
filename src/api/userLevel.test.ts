/*
 * Checks levelNumberOf against a table of texts and stored numbers. A text that isn't blank
 * outweighs the stored number, unless it yields 0 as "Level 0" does.
 */
import { levelNumberOf } from './userLevel';

test.each([
  ['Level 7 - Executive', null, 7],
  ['Administrator', null, 10],
  ['Senior manager', null, 6],
  ['Level 10', null, 10],
  ['Level 12', null, 1],
  ['Level 8', null, 8],
  ['level_9', null, 9],
  ['Tier 4', null, 4],
  ['Tier 42', null, 1],
  ['Volunteer', 5, 1],
  ['Level 0', 5, 5],
  ['   ', 3, 3],
  ['', null, 1],
])('"%s" with the stored level %s is level %i', (text, stored, level) => {
  expect(levelNumberOf(text, stored)).toBe(level);
});
