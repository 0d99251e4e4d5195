const FIRST_SCREEN_MS = 5_000;
/** All at the same moment would hold up whoever types or taps just then. */
const APART_MS = 150;
/** By a clock that nobody puts back: a phone's own may be put right at any moment. */
const startedAt = performance.now();
let waiting = 0;

/**
 * For reports that nobody waits for: right after the start the first screen needs the connection for itself. Later in
 * the run it calls almost at once. Returns how to call it off.
 */
export function afterStart(report: () => void): () => void {
  const left = startedAt + FIRST_SCREEN_MS - performance.now();
  const timer = setTimeout(report, left > 0 ? left + APART_MS * waiting++ : 0);
  return () => clearTimeout(timer);
}
