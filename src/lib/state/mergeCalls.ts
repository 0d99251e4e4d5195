/** What comes together follows each other faster than this. */
const GATHERED_MS = 200;
const MAX_GATHERED_MS = 1_000;

/**
 * Runs as soon as nobody has asked for a moment, so that what comes together is one run, and never twice at a time: what is
 * asked meanwhile, and within the pause after a run, becomes one more. The last run always begins after the last question,
 * the time of which it is given.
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
      // Whoever runs tells of failures.
    }
    await wait(pauseMs);
    isBusy = false;
    if (isWanted) void begin();
  }

  return { ask, stop: () => void (isStopped = true) };
}

const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));
