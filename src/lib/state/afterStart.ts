const FIRST_SCREEN_MS = 5_000;
/** Delayed tasks begin one by one: all at once, they would make the app slow for people who are typing or tapping. */
const APART_MS = 150;
/** From `performance.now()`, since the phone's own clock may be corrected at any moment. */
const startedAt = performance.now();
let waiting = 0;

/**
 * Delays a task that nobody waits for: in the first seconds after the start, the first screen needs the connection for
 * itself. Later the task runs almost at once. Returns a function that cancels it.
 */
export function afterStart(report: () => void): () => void {
  const left = startedAt + FIRST_SCREEN_MS - performance.now();
  const timer = setTimeout(report, left > 0 ? left + APART_MS * waiting++ : 0);
  return () => clearTimeout(timer);
}
