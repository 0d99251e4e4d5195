import { formatErrorForUser } from './errorText';

const OFFLINE = "Can't reach the server — check your connection and try again.";

test.each([
  [{ code: '23505', message: 'duplicate key' }, 'That value is already in use.'],
  [{ code: '42501', message: 'network' }, "You don't have permission to do that."],
  [{ code: '99999', message: 'network' }, 'Please try again.'],
  [{ code: 'toString', message: '' }, 'Please try again.'],
  [new TypeError('Network request failed'), OFFLINE],
  [new TypeError('Failed to fetch'), OFFLINE],
  [new Error('Out of ideas'), 'Please try again.'],
  ['network', 'Please try again.'],
  [null, 'Please try again.'],
])('%p reads "%s"', (error, text) => {
  expect(formatErrorForUser(error, 'Please try again.')).toBe(text);
});
