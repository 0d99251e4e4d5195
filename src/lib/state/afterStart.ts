const FIRST_SCREEN_MS = 5_000;
/** All at the same moment would hold up whoever types or taps just then. */
const APART_MS = 150;
const startedAt = Date.now();
let waiting = 0;

/**
 * For reports that nobody waits for: right after the start the first screen needs the connection for itself. Later in
 * the run it calls almost at once. Returns how to call it off.
 */
export function afterStart(report: () => void): () => void {
  const left = startedAt + FIRST_SCREEN_MS - Date.now();
  const timer = setTimeout(report, left > 0 ? left + APART_MS * waiting++ : 0);
  return () => clearTimeout(timer);
}
