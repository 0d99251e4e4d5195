/** The next row for this table is stored, but nobody hears of it. */
export function loseAnswer(table: string): void {
  const send = global.fetch;
  let isLost = false;
  const line = jest.spyOn(global, 'fetch').mockImplementation(async (input, init) => {
    const answer = await send(input, init);
    if (isLost || init?.method !== 'POST' || !String(input).includes(`/${table}`)) return answer;
    isLost = true;
    line.mockRestore();
    throw new TypeError('Network request failed');
  });
}
