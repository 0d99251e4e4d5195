const MAX_WAIT_MS = 30_000;

/**
 * How long to wait before another try: two seconds after the first failure, then twice as long each time, up to half a
 * minute.
 */
export function waitAfter(failures: number): number {
  return Math.min(MAX_WAIT_MS, 1000 * 2 ** failures);
}
