/**
 * Runs never overlap. All callers who ask during a run share the next one: it begins after they asked, so none of them gets
 * an outdated result.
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
