import { isUnanswered } from '../unsent/lostAnswer';

import { sendFile } from './sendFile';

let mockIsThere = true;
const mockUpload = jest.fn();
jest.mock('expo-file-system', () => ({
  File: class {
    upload = mockUpload;
    get exists() {
      return mockIsThere;
    }
  },
}));

const send = () =>
  sendFile({ url: '', uri: 'file:wound', headers: {}, signal: new AbortController().signal }).catch(
    (error: unknown) => error,
  );

test.each(['Unable to resolve host "sentrova.test"', 'Connection reset', 'The operation was aborted.'])(
  'an upload that ends with "%s" got no answer, unless its file is gone',
  async (words) => {
    mockUpload.mockRejectedValue(new Error(`Call to function has been rejected.\n→ Caused by: ${words}`));
    mockIsThere = true;
    expect(isUnanswered(await send())).toBe(true);
    mockIsThere = false;
    const failure = await send();
    expect(isUnanswered(failure)).toBe(false);
    expect(failure).toEqual(new Error('The file is no longer on this phone'));
  },
);
