import * as network from 'expo-network';

const { setNetwork } = network as unknown as typeof import('./__mocks__/expo-network');

/**
 * Lets the back end carry out the next insert into this table, or the next call of this function, but loses its answer on
 * the way to the app. With another `method`, it does so for the next update or deletion. Set `times` to 3 to make the app's
 * own retries fail too.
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

/**
 * Cuts the phone's connection once the back end has stored the next change at this path. The answer is lost, and later
 * requests wait until the returned function restores the connection.
 */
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
