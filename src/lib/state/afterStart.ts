const FIRST_SCREEN_MS = 5_000;
const startedAt = Date.now();

/**
 * For reports that nobody waits for: right after the start the first screen needs the connection for itself. Later in
 * the run it calls almost at once. Returns how to call it off.
 */
export function afterStart(report: () => void): () => void {
  const timer = setTimeout(report, startedAt + FIRST_SCREEN_MS - Date.now());
  return () => clearTimeout(timer);
}
