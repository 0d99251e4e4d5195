/** The moment this many hours from now. A negative number gives a moment in the past. */
export const inHours = (hours: number) => new Date(Date.now() + hours * 3_600_000).toISOString();
