import { explainError, formatErrorForUser, ONLY_LOOKING_SENTENCE } from './errorText';

const OFFLINE = "Can't reach the server — check your connection and try again.";

test.each([
  [{ code: '23505', message: 'duplicate key' }, 'That value is already in use.'],
  [{ code: '42501', message: 'network' }, "You don't have permission to do that."],
  [{ code: '42501', message: ONLY_LOOKING_SENTENCE }, ONLY_LOOKING_SENTENCE],
  [{ code: 'PGRST303', message: 'JWT expired' }, 'Your session expired — please sign in again.'],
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

test.each([
  // Written for people
  [{ code: 'P0001', message: 'The shift has been taken.' }, 'The shift has been taken.'],
  [new Error('Failed to update profile: This unit is gone.'), 'Failed to update profile: This unit is gone.'],
  [new Error('maya@home.test already belongs to Maya.'), 'maya@home.test already belongs to Maya.'],
  [new Error('This overlaps "Networking Night".'), 'This overlaps "Networking Night".'],
  // Written for programmers
  [{ code: '', message: 'TypeError: Failed to fetch' }, OFFLINE],
  [{ code: '', message: 'AbortError: The request was aborted.' }, OFFLINE],
  [new DOMException('signal timed out', 'TimeoutError'), OFFLINE],
  [new TypeError('NetworkError when attempting to fetch resource.'), OFFLINE],
  [new TypeError('Content-Length header of network response exceeds response Body.'), OFFLINE],
  [new TypeError('The Internet connection appears to be offline.'), OFFLINE],
  [new Error('Call to function has been rejected.\n→ Caused by: Unable to resolve host "x.test"'), OFFLINE],
  [new Error('Call to function has been rejected.\n→ Caused by: Connection reset'), 'Please try again.'],
  [new Error(`Supabase venues query failed: ${OFFLINE}`), OFFLINE],
  [new Error('Edge Function returned a non-2xx status code'), 'Please try again.'],
  [{ code: '22P02', message: 'invalid input syntax for type uuid' }, 'Please try again.'],
  [new TypeError('Cannot read properties of null'), 'Please try again.'],
  [new Error(''), 'Please try again.'],
])('%p is explained by "%s"', (error, text) => {
  expect(explainError(error, 'Please try again.')).toBe(text);
});
