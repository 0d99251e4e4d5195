/**
 * Never two runs at a time. Whoever asks while one is under way shares the next with all others who ask: it begins after
 * their question, so its result is new to each of them.
 */
export function shareNextRun<Result>(run: () => Promise<Result>): () => Promise<Result> {
  let running: Promise<unknown> | null = null;
  let next: Promise<Result> | null = null;

  function begin(): Promise<Result> {
    next = null;
    const result = run();
    const ended = result
      .catch(() => {})
      .then(() => {
        if (running === ended) running = null;
      });
    running = ended;
    return result;
  }

  return () => (running ? (next ??= running.then(begin)) : begin());
}
