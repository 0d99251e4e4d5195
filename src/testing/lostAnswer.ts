import * as network from 'expo-network';

const { setNetwork } = network as unknown as typeof import('./__mocks__/expo-network');

/**
 * The next row for this table is stored, or changed with another method, but nobody hears of it: three times, if the app's own other
 * tries shall fail too.
 */
export function loseAnswer(table: string, times = 1, method: 'POST' | 'PATCH' | 'DELETE' = 'POST'): void {
  const send = global.fetch;
  let left = times;
  const line = jest.spyOn(global, 'fetch').mockImplementation(async (input, init) => {
    const answer = await send(input, init);
    if (left === 0 || init?.method !== method || !String(input).includes(`/${table}`)) return answer;
    left--;
    if (left === 0) line.mockRestore();
    throw new TypeError('Network request failed');
  });
}

/** With the answer to the next change the phone's signal is gone: whatever is asked from then on waits until it is back. */
export function loseSignalAfter(path: string): () => void {
  const send = global.fetch;
  let comeBack = () => {};
  let isBack: Promise<void> | undefined;
  const line = jest.spyOn(global, 'fetch').mockImplementation(async (input, init) => {
    await isBack;
    const answer = await send(input, init);
    if (isBack || (init?.method ?? 'GET') === 'GET' || !String(input).includes(`/${path}`)) return answer;
    isBack = new Promise((done) => (comeBack = done));
    setNetwork(false);
    throw new TypeError('Network request failed');
  });
  return () => {
    line.mockRestore();
    setNetwork(true);
    comeBack();
  };
}
