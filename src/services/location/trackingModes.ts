/** Hot while the unit is on a call. */
export type TrackingMode = 'hot' | 'idle';

/** How much too early a position may come and still count as the next one: phones keep no exact time. */
export const EARLY_MS = 2_000;

export const RATES: Record<TrackingMode, { fixEveryMs: number; uploadEveryMs: number }> = {
  hot: { fixEveryMs: 5_000, uploadEveryMs: 10_000 },
  idle: { fixEveryMs: 30_000, uploadEveryMs: 30_000 },
};
