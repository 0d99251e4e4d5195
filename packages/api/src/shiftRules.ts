const MINUTE_MS = 60_000;
const HOUR_MS = 60 * MINUTE_MS;

/** Statuses of shifts that nobody works: drafts and those that were called off. */
export const NOT_ON = ['Unpublished', 'Pending', 'Cancelled', 'Empty'];

/** So long before the start people can set out, and check in. */
export const ON_MY_WAY_LEAD_MS = 2 * HOUR_MS;
export const EARLY_CHECKIN_CEILING_MS = 2 * HOUR_MS;
export const CHECK_IN_TOO_EARLY_MESSAGE =
  "It's not time to check in for this shift yet. Please check in closer to your scheduled start.";
/** So long after the end they still can, and the shift counts as their current one. */
export const SHIFT_ENGAGEMENT_GRACE_MS = 4 * HOUR_MS;

/** Whoever checks in or out earlier than this says why, and so does whoever is that late. */
export const EARLY_IN_MS = 15 * MINUTE_MS;
export const EARLY_OUT_MS = 30 * MINUTE_MS;
export const LATE_MS = 6 * MINUTE_MS;

/** Nobody works longer in one go. */
export const LONGEST_WORK_MS = 12 * HOUR_MS;
