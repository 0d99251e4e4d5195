import { isRefusal } from './refusal';

const failure = (message: string, more: object = {}) => Object.assign(new Error(message), more);

test.each([
  ['no permission', failure('permission denied', { code: '42501' }), true],
  ['a file that is too large', failure('File too large', { code: '413' }), true],
  ['a file that is gone', failure('Failed to read file: Failed to fetch', { code: '404' }), true],
  ['a fault of the app', new TypeError('Cannot read properties of undefined'), true],
  ['no answer', failure('No answer', { code: 'unreachable' }), false],
  ['a lost network', new TypeError('Network request failed'), false],
  ['a request that took too long', new DOMException('The request was aborted.', 'AbortError'), false],
  ['a session to be renewed', failure('JWT expired', { code: 'PGRST301' }), false],
  ['a database that restarts', failure('terminating connection', { code: '57P01' }), false],
  ['a database that takes no writes', failure('cannot execute INSERT', { code: '25006' }), false],
  ['a server in trouble', failure('Bad gateway', { code: '502' }), false],
  ['a gateway without a code', failure('An invalid response was received'), false],
])('%s', (_, error, expected) => expect(isRefusal(error)).toBe(expected));
