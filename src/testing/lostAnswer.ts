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
