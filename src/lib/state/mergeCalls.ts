/**
 * Runs at once when asked, but never twice at a time: what is asked meanwhile, and within the pause after a run, becomes
 * one more run. So many changes in a row cost two runs, and the last run always began after the last change.
 */
export function mergeCalls(run: () => Promise<unknown> | unknown, pauseMs: number) {
  let isBusy = false;
  let isWanted = false;
  let isStopped = false;

  async function ask(): Promise<void> {
    if (isStopped) return;
    if (isBusy) {
      isWanted = true;
      return;
    }
    isBusy = true;
    try {
      await run();
    } catch {
      // Whoever runs tells of failures.
    }
    setTimeout(() => {
      isBusy = false;
      if (!isWanted) return;
      isWanted = false;
      void ask();
    }, pauseMs);
  }

  return { ask: () => void ask(), stop: () => void (isStopped = true) };
}
