/** A stretch of time during which the app followed the phone's position. */
export interface GpsSession {
  /** ISO 8601. */
  startedAt: string;
  /** Null while it goes on. */
  endedAt: string | null;
  fixCount: number;
  accuracy: string;
}

let open: GpsSession | null = null;
let finished: GpsSession[] = [];

export function startSession(accuracy: string, startedAt: string): void {
  endSession(startedAt);
  open = { startedAt, endedAt: null, fixCount: 0, accuracy };
}

export function recordFix(): void {
  if (open) open.fixCount += 1;
}

export function endSession(endedAt: string): void {
  if (!open) return;
  finished.push({ ...open, endedAt });
  open = null;
}

/** Returns each finished session once, and the open one every time, as far as it has come. */
export function drainSessions(): GpsSession[] {
  const sessions = open ? [...finished, { ...open }] : finished;
  finished = [];
  return sessions;
}
