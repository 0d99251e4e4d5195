export class TimedOut extends Error {}

/** Fails with `TimedOut` when the operation takes longer; the operation itself goes on. */
export async function withTimeLimit<Result>(
  operation: Promise<Result>,
  limitMs: number,
  label: string,
): Promise<Result> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const limit = new Promise<never>((_, reject) => {
    const message = `[Timeout] ${label} did not respond within ${limitMs}ms`;
    timer = setTimeout(() => reject(new TimedOut(message)), limitMs);
  });
  try {
    return await Promise.race([operation, limit]);
  } finally {
    clearTimeout(timer);
  }
}
