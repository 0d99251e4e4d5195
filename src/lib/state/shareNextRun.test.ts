import { shareNextRun } from './shareNextRun';

test('runs never overlap, and each begins after those who share it have asked', async () => {
  let begun = 0;
  let ended = 0;
  const ask = shareNextRun(async () => {
    expect(ended).toBe(begun);
    const run = ++begun;
    await null;
    ended++;
    return run;
  });
  async function expectFresh(): Promise<void> {
    const known = begun;
    expect(await ask()).toBeGreaterThan(known);
  }

  const asking: Promise<void>[] = [];
  for (let moment = 0; moment < 20; moment++) {
    asking.push(expectFresh());
    await null;
  }
  await Promise.all(asking);
});
