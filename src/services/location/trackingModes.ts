/** Hot while the unit is on a call. */
export type TrackingMode = 'hot' | 'idle';

export const RATES: Record<
  TrackingMode,
  { fixEveryMs: number; fixEveryMetres: number; uploadEveryMs: number }
> = {
  hot: { fixEveryMs: 5_000, fixEveryMetres: 8, uploadEveryMs: 10_000 },
  idle: { fixEveryMs: 30_000, fixEveryMetres: 25, uploadEveryMs: 30_000 },
};
