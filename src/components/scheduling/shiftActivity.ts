/*
 * Turns a row of a shift's history into a title, an icon with its colors, and a few extra facts.
 * The source of the row picks one of two paths: rows from 'activity_events' are looked up among
 * the changes and may list changed columns, and all others are looked up among the steps and may
 * carry a location or the shift that ended a bid. An action that no table knows still gets a
 * description, titled with its summary or its raw name. A separate function words the age of a
 * row.
 */
import type { ShiftActivityRow } from '@/api/scheduling/shifts/history';
import { formatDayLocally } from '@/lib/time/days';
import { formatShortAge } from '@/lib/time/relativeTime';

import type { IconName } from '../basics/Icon';

/** How one line of a shift's history reads. */
export interface ActivityDescription {
  title: string;
  icon: IconName;
  /** The color of the shade under the icon, and that of the icon itself. */
  iconBg: string;
  iconFg: string;
  /** The columns of the shift that were changed. */
  changedKeys: string[];
  location: string | null;
  /** The other shift to which a bidder was assigned, and which ended their bid. */
  conflictShiftId: string | null;
  conflictLabel: string | null;
}

interface Ink {
  fg: string;
  /** The red, green and blue of the shade under the icon. */
  ground: string;
}

const GREEN: Ink = { fg: '#22c55e', ground: '34, 197, 94' };
const PALE_GREEN: Ink = { fg: '#86efac', ground: '34, 197, 94' };
const TEAL: Ink = { fg: '#1D9E75', ground: '29, 158, 117' };
const BLUE: Ink = { fg: '#60a5fa', ground: '96, 165, 250' };
const PALE_BLUE: Ink = { fg: '#93c5fd', ground: '96, 165, 250' };
const VIOLET: Ink = { fg: '#a78bfa', ground: '167, 139, 250' };
const AMBER: Ink = { fg: '#fab515', ground: '245, 166, 35' };
const RED: Ink = { fg: '#ff4b57', ground: '255, 75, 87' };
const GREY: Ink = { fg: '#9ca3af', ground: '122, 122, 122' };

/**
 * The opacity belongs to the shade under the icon only; the icon itself is drawn in the full color
 * of the ink.
 */
type Look = [title: string, icon: IconName, ink: Ink, opacity: number];

const UNKNOWN: Look = ['', 'time-outline', { fg: '#9ca3af', ground: '255, 255, 255' }, 0.06];

/** The looks of what schedulers did, by the name under which each change is recorded. */
const CHANGES: Record<string, Look> = {
  'shift.create': ['Shift created', 'add-circle-outline', GREEN, 0.18],
  'shift.update': ['Shift edited', 'create-outline', BLUE, 0.18],
  'shift.delete': ['Shift deleted', 'trash-outline', RED, 0.22],
  'shift.duplicate': ['Shift duplicated', 'copy-outline', VIOLET, 0.22],
  'shift.legacy_create': ['Shift created (Bubble · pre-audit)', 'add-circle-outline', PALE_GREEN, 0.1],
  'shift.legacy_modify': ['Shift edited (Bubble · pre-audit)', 'create-outline', PALE_BLUE, 0.1],
};

/** The looks of those steps in a shift's life whose line also shows the location, if one was recorded. */
const PLACED_STEPS: Record<string, Look> = {
  checked_in: ['Checked in', 'checkmark-circle-outline', GREEN, 0.22],
  checked_out: ['Checked out', 'checkmark-circle-outline', PALE_GREEN, 0.14],
  en_route: ['En route', 'navigate-outline', AMBER, 0.18],
  confirmed: ['Confirmed', 'shield-checkmark-outline', BLUE, 0.18],
  approved: ['Approved', 'thumbs-up-outline', GREEN, 0.18],
  rejected: ['Rejected', 'close-circle-outline', RED, 0.22],
  admin_corrected: ['Admin override', 'warning-outline', AMBER, 0.22],
  auto_checked_out: ['Auto checked out', 'alarm-outline', AMBER, 0.14],
  extended: ['Shift extended', 'expand-outline', BLUE, 0.14],
};

/**
 * An action listed here shows no location, even if its details hold one, as with 'bid_placed'. A
 * step whose place should be seen belongs in `PLACED_STEPS` instead.
 */
const STEPS: Record<string, Look> = {
  check_in_undone: ['Check-in undone', 'arrow-undo-outline', GREY, 0.18],
  nudge_sent: ['Nudge sent', 'notifications-outline', VIOLET, 0.18],
  checkin_nudge_sent: ['Check-in nudge sent', 'notifications-outline', VIOLET, 0.18],
  published: ['Published', 'megaphone-outline', GREEN, 0.18],
  unpublished: ['Unpublished', 'megaphone-outline', GREY, 0.15],
  interest_placed: ['Bid placed', 'hand-left-outline', TEAL, 0.18],
  bid_placed: ['Bid placed', 'hand-left-outline', TEAL, 0.18],
  interest_withdrawn: ['Bid withdrawn', 'person-remove-outline', GREY, 0.18],
  bid_withdrawn: ['Bid withdrawn', 'person-remove-outline', GREY, 0.18],
  interest_changed: ['Response changed', 'refresh-outline', BLUE, 0.14],
  interest_reaffirmed: ['Re-confirmed interest', 'person-add-outline', TEAL, 0.15],
  marked_unavailable: ['Marked unavailable', 'ban-outline', GREY, 0.18],
  bid_selected: ['Selected from bids', 'checkmark-circle-outline', GREEN, 0.18],
  bid_declined: ['Bid declined', 'person-remove-outline', RED, 0.16],
  bid_lost_filled: ['Not selected — shift filled', 'ban-outline', AMBER, 0.16],
  bid_auto_withdrawn_conflict: ['Auto-removed — assigned elsewhere', 'ban-outline', AMBER, 0.16],
  bid_disqualified_criteria_change: ['No longer qualifies (shift changed)', 'warning-outline', AMBER, 0.16],
  bid_shift_cancelled: ['Shift cancelled', 'trash-outline', RED, 0.16],
  bid_shift_rescheduled: ['Shift rescheduled', 'time-outline', BLUE, 0.14],
  bid_pool_reassigned: ['Moved to a different pool', 'refresh-outline', BLUE, 0.14],
  bid_auto_expired: ['Bid expired (shift ended)', 'time-outline', GREY, 0.15],
  bid_auto_rejected: ['Auto-rejected (conflict)', 'ban-outline', AMBER, 0.16],
};

export function describeRow(row: ShiftActivityRow): ActivityDescription {
  const { source, action, details } = row;
  if (source === 'activity_events') {
    // 'shift.update.completed' becomes 'shift.update', so both forms share one look. Names outside
    // these four verbs, such as 'shift.moved', pass unchanged.
    const known = action.replace(/^(shift\.(create|update|delete|duplicate))\.completed$/, '$1');
    return {
      ...lookOf(find(CHANGES, known), row.summary || action),
      ...NOTHING_MORE,
      changedKeys: known === 'shift.update' ? changedKeysOf(details) : [],
    };
  }
  // This result is kept apart from the search in `PLACED_STEPS` because it also decides about the
  // location below. A step that neither table knows does show its location.
  const look = find(STEPS, action);
  return {
    ...lookOf(look ?? find(PLACED_STEPS, action), action),
    ...NOTHING_MORE,
    location: look ? null : locationOf(details),
    ...(action === 'bid_auto_withdrawn_conflict' && conflictOf(details)),
  };
}

/**
 * Spread before the fields that a branch fills in, so that those win and the rest are still
 * present. Descriptions of steps share this one empty array, so it must not be changed in place.
 */
const NOTHING_MORE = { changedKeys: [], location: null, conflictShiftId: null, conflictLabel: null };

type Details = ShiftActivityRow['details'];

/**
 * A plain `looks[action]` would also find what every object inherits. For 'constructor' it would
 * return a function, which `lookOf` can't take apart as a look.
 */
function find(looks: Record<string, Look>, action: string): Look | undefined {
  return Object.hasOwn(looks, action) ? looks[action] : undefined;
}

function lookOf(look: Look | undefined, otherTitle: string) {
  const [title, icon, { fg, ground }, opacity] = look ?? UNKNOWN;
  // `GREEN` with an opacity of 0.18 gives 'rgba(34, 197, 94, 0.18)'. The other title is used only
  // where the look has none of its own.
  return { title: title || otherTitle, icon, iconFg: fg, iconBg: `rgba(${ground}, ${opacity})` };
}

function changedKeysOf(details: Details): string[] {
  // The details may be null, and their values can have any shape, so each is checked before use. A
  // `changed_keys` array wins even when it is empty; otherwise the names in `changes` count, so {
  // provider: 1, status: 1 } gives 'provider' and 'status'.
  const { changed_keys, changes } = details ?? {};
  if (Array.isArray(changed_keys)) return changed_keys.map(String);
  return changes && typeof changes === 'object' ? Object.keys(changes) : [];
}

/** Such as "40.7128, -74.0060 (device_gps)". */
function locationOf(details: Details): string | null {
  const { lat, lng, location_source } = details ?? {};
  const source = typeof location_source === 'string' ? location_source : '';
  // Half a position is no use: unless both coordinates are numbers, only the source is shown, or
  // null if that is missing too. Testing the type rather than the truth of the value lets a
  // coordinate of 0 through.
  if (typeof lat !== 'number' || typeof lng !== 'number') return source || null;
  return `${lat.toFixed(4)}, ${lng.toFixed(4)}${source && ` (${source})`}`;
}

function conflictOf(details: Details) {
  const { conflicting_shift_id: id, conflicting_shift_label } = details ?? {};
  // The cast checks nothing at run time. Missing parts are dropped before joining, so a label with
  // only a role reads "EMT", without a stray dot. An empty label object becomes "another shift",
  // while no label at all gives null.
  const label = conflicting_shift_label as { event_name?: string; role?: string } | null | undefined;
  return {
    conflictShiftId: typeof id === 'string' ? id : null,
    conflictLabel: label
      ? [label.event_name, label.role].filter(Boolean).join(' · ') || 'another shift'
      : null,
  };
}

/**
 * A fixed 30 days, whatever the length of the calendar month.
 */
const MONTH_MS = 30 * 24 * 60 * 60 * 1000;

/** Such as "5m ago", and after a month the date. */
export function formatRelativeTime(time: string, now = Date.now()): string {
  // At exactly 30 days the date takes over. A time later than `now` gives a negative difference
  // and so stays with the short age.
  if (now - Date.parse(time) < MONTH_MS) return formatShortAge(time, now);
  // The second argument is a sample of the form wanted, not a date to show: December 6 of 2025
  // comes out as "Dec 6, 2025".
  return formatDayLocally(time, 'Jan 5, 2026');
}
