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
    running = result
      .catch(() => {})
      .then(() => {
        running = null;
      });
    return result;
  }

  return () => next ?? (running ? (next = running.then(begin)) : begin());
}
