import { addDays } from '@/lib/time/week';

/** A time that a provider blocks off: within one day, by the phone's clock. */
export interface BlockWindow {
  start: Date;
  end: Date;
}

/** Tomorrow, from nine to five. */
export function defaultWindow(now = new Date()): BlockWindow {
  const start = addDays(now, 1);
  start.setHours(9, 0, 0, 0);
  const end = new Date(start);
  end.setHours(17);
  return { start, end };
}

/** Moves both ends to another day, at the same times. */
export function onDay({ start, end }: BlockWindow, day: Date): BlockWindow {
  return { start: withTimeOf(start, day), end: withTimeOf(end, day) };
}

export function withTimeOf(time: Date, day: Date): Date {
  const moved = new Date(day);
  moved.setHours(time.getHours(), time.getMinutes(), 0, 0);
  return moved;
}

/** Why the block can't be made. Null if it can. */
export function windowProblem({ start, end }: BlockWindow, now = new Date()): string | null {
  if (end <= start) return 'The end time must be after the start time.';
  return end <= now ? 'This time has already passed.' : null;
}
