import { serverTime } from '@/services/serverClock';

const LEEWAY_MS = 5 * 60 * 1000;

interface ManualTimes {
  clockIn: string | null;
  /** Undefined when only the beginning is recorded. */
  clockOut?: string | null;
}

/** What keeps these times from being recorded, as a title and a hint. Phones' clocks may be a little ahead. */
export function manualTimesProblem(
  { clockIn, clockOut }: ManualTimes,
  now = serverTime(),
): [title: string, hint: string] | null {
  if (!clockIn) return ['Set a clock-in time', 'Tap to choose when the provider started.'];
  if (clockOut === null) {
    return ['Set a clock-out time', 'Add a clock-out time, or turn off the clock-out toggle.'];
  }
  const latest = now + LEEWAY_MS;
  if (Date.parse(clockIn) > latest) {
    return ['Clock-in can’t be in the future', 'A manual clock-in records work that already happened.'];
  }
  if (clockOut === undefined) return null;
  if (Date.parse(clockOut) <= Date.parse(clockIn)) {
    return ['Clock-out must be after clock-in', 'Adjust the clock-out time.'];
  }
  return Date.parse(clockOut) > latest
    ? ['Clock-out can’t be in the future', 'Pick a clock-out time that has already happened.']
    : null;
}
