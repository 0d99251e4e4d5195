/** Calls that come within this time of each other are merged into one run. */
const GATHERED_MS = 200;
const MAX_GATHERED_MS = 1_000;

/**
 * Merges many calls of `ask` into few runs, of which never two overlap. A run begins once the calls pause, or after a
 * second. Calls during a run, or in the pause after it, lead to one more run. So the last run begins after the last call,
 * whose time it gets.
 */
export function mergeCalls(run: (askedAt: number) => Promise<unknown> | unknown, pauseMs: number) {
  let isBusy = false;
  let isStopped = false;
  let askedAt = 0;
  let isWanted = false;

  function ask(): void {
    askedAt = performance.now();
    isWanted = true;
    if (!isBusy) void begin();
  }

  async function begin(): Promise<void> {
    isBusy = true;
    const latest = askedAt + MAX_GATHERED_MS;
    do await wait(GATHERED_MS);
    while (performance.now() - askedAt < GATHERED_MS && performance.now() < latest);
    isWanted = false;
    try {
      if (!isStopped) await run(askedAt);
    } catch {
      // `run` reports its failures itself.
    }
    await wait(pauseMs);
    isBusy = false;
    if (isWanted) void begin();
  }

  return { ask, stop: () => void (isStopped = true) };
}

const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));
