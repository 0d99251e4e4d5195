const MINUTE_MS = 60_000;
const HOUR_MS = 60 * MINUTE_MS;

/** Statuses of shifts that nobody works: drafts, cancelled shifts, and those that stayed empty. */
export const NOT_ON = ['Unpublished', 'Pending', 'Cancelled', 'Empty'];

/** How long before a shift its provider can set out, and check in. */
export const ON_MY_WAY_LEAD_MS = 2 * HOUR_MS;
export const EARLY_CHECKIN_CEILING_MS = 2 * HOUR_MS;
export const CHECK_IN_TOO_EARLY_MESSAGE =
  "It's not time to check in for this shift yet. Please check in closer to your scheduled start.";
/** How long after a shift's end its provider can still check in, and the app shows it as their current shift. */
export const SHIFT_ENGAGEMENT_GRACE_MS = 4 * HOUR_MS;

/** Providers who check in or out earlier than this, or this late, are asked for a reason. */
export const EARLY_IN_MS = 15 * MINUTE_MS;
export const EARLY_OUT_MS = 30 * MINUTE_MS;
export const LATE_MS = 6 * MINUTE_MS;

/** A clock without a schedule that has run longer than this is taken for forgotten, as nobody works so long in one go. */
export const LONGEST_WORK_MS = 12 * HOUR_MS;
