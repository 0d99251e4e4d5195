import { formatTime24 } from '@/lib/time/time24';

/** As stored with a shift. */
export const SHIFT_STATUS_VALUES = [
  'Empty',
  'Unpublished',
  'Open',
  'Assigned',
  'Confirmed',
  'In Progress',
  'Completed',
  'Cancelled',
] as const;

export type ShiftStatusValue = (typeof SHIFT_STATUS_VALUES)[number];

export const SHIFT_STATUS_LABELS: Record<ShiftStatusValue, string> = {
  Empty: 'Empty',
  Unpublished: 'Draft',
  Open: 'Open',
  Assigned: 'Unconfirmed',
  Confirmed: 'Confirmed',
  'In Progress': 'In Progress',
  Completed: 'Completed',
  Cancelled: 'Cancelled',
};

interface ShiftStatusColors {
  /** The color of dots and words. */
  fg: string;
  /** The color behind dots and words. */
  bg: string;
}

const AMBER: ShiftStatusColors = { fg: '#F5A623', bg: 'rgba(245, 166, 35, 0.12)' };

export const SHIFT_STATUS_COLORS: Record<ShiftStatusValue, ShiftStatusColors> = {
  Empty: { fg: '#7a7a7a', bg: 'rgba(122, 122, 122, 0.10)' },
  Unpublished: AMBER,
  Open: { fg: '#f87171', bg: 'rgba(248, 113, 113, 0.15)' },
  Assigned: AMBER,
  Confirmed: { fg: '#7dd3fc', bg: 'rgba(125, 211, 252, 0.12)' },
  'In Progress': { fg: '#22c55e', bg: 'rgba(34, 197, 94, 0.15)' },
  Completed: { fg: '#cccccc', bg: 'rgba(204, 204, 204, 0.12)' },
  Cancelled: { fg: '#7a7a7a', bg: 'rgba(122, 122, 122, 0.12)' },
};

type Maybe<Value> = Value | null | undefined;

/** Most of these fields only count as set or missing. */
export interface ShiftStatusInput {
  status?: Maybe<string>;
  provider?: unknown;
  confirmation?: Maybe<string>;
  enroute?: Maybe<string>;
  /** The expected arrival, shown in the event's time zone. */
  enroute_eta?: Maybe<string>;
  time_zone?: Maybe<string>;
  clock_in?: Maybe<string>;
  clock_out?: Maybe<string>;
  /** The provider no longer works for the firm, and somebody else has to come. */
  is_provider_gone?: boolean;
}

export interface ShiftStatusDisplay extends ShiftStatusColors {
  label: string;
}

export function isShiftStatusValue(value: unknown): value is ShiftStatusValue {
  return SHIFT_STATUS_VALUES.some((known) => known === value);
}

export function getShiftStatusLabel(status: Maybe<string>): string {
  if (!status) return SHIFT_STATUS_LABELS.Unpublished;
  return isShiftStatusValue(status) ? SHIFT_STATUS_LABELS[status] : status;
}

export function getShiftStatusColor(status: Maybe<string>): ShiftStatusColors {
  if (!status) return SHIFT_STATUS_COLORS.Unpublished;
  return SHIFT_STATUS_COLORS[isShiftStatusValue(status) ? status : 'Empty'];
}

/** What a scheduler sees. Except for drafts and cancelled shifts, what has happened wins over the stored status. */
export function getShiftDisplay(shift: ShiftStatusInput): ShiftStatusDisplay {
  const { status, provider, confirmation, enroute, enroute_eta, time_zone, clock_in, clock_out } = shift;
  const as = (value: ShiftStatusValue, label = SHIFT_STATUS_LABELS[value]) => ({
    label,
    ...SHIFT_STATUS_COLORS[value],
  });
  if (status === 'Cancelled' || status === 'Unpublished') return as(status);
  if (clock_out) return as('Completed', 'Checked Out');
  if (shift.is_provider_gone) return as('Open', clock_in ? "Can't Stay" : "Can't Come");
  if (clock_in) return as('In Progress', 'Checked In');
  if (enroute) {
    const arrival = enroute_eta && ` · ETA ${formatTime24(enroute_eta, time_zone)}`;
    return { label: `En Route${arrival || ''}`, ...AMBER };
  }
  if (confirmation) return as('Confirmed');
  if (status === 'Open') return as('Open');
  if (status === 'Assigned' || (provider && (!status || status === 'Empty'))) return as('Assigned');
  return { label: getShiftStatusLabel(status), ...getShiftStatusColor(status) };
}

const NOT_OPEN: Maybe<string>[] = ['Unpublished', 'Cancelled', 'Empty', 'Completed'];

export function isOpenShift({ status, provider }: Pick<ShiftStatusInput, 'status' | 'provider'>): boolean {
  return !provider && !NOT_OPEN.includes(status);
}

/** Whether the shift has no provider, or one who no longer works for the firm. */
export function needsSomebody({ isOpen, isProviderGone }: Pick<ShiftProgress, 'isOpen' | 'isProviderGone'>) {
  return Boolean(isOpen || isProviderGone);
}

export function isDraftShift({ status }: Pick<ShiftStatusInput, 'status'>): boolean {
  return status === 'Unpublished';
}

/** What schedulers' lists know of a shift's progress. */
export interface ShiftProgress {
  status?: Maybe<string>;
  isOpen?: boolean;
  confirmation?: Maybe<string>;
  enrouteTime?: Maybe<string>;
  sharedEta?: Maybe<string>;
  /** The event's time zone. */
  timeZone?: Maybe<string>;
  clockInTime?: Maybe<string>;
  clockOutTime?: Maybe<string>;
  isProviderGone?: boolean;
}

export function displayOfShift(shift: ShiftProgress): ShiftStatusDisplay {
  return getShiftDisplay({
    status: shift.isOpen ? 'Open' : shift.status,
    provider: !shift.isOpen,
    confirmation: shift.confirmation,
    enroute: shift.enrouteTime,
    enroute_eta: shift.sharedEta,
    time_zone: shift.timeZone,
    clock_in: shift.clockInTime,
    clock_out: shift.clockOutTime,
    is_provider_gone: shift.isProviderGone,
  });
}

/** Like `displayOfShift`, but the status itself may tell of a step whose time is missing. */
export function displayOfShiftByWords(shift: ShiftProgress): ShiftStatusDisplay {
  const word = shift.status?.toLowerCase();
  return displayOfShift({
    ...shift,
    enrouteTime: shift.enrouteTime || (word === 'in_route' || word === 'en route' ? word : null),
    clockInTime: shift.clockInTime || (word === 'checked_in' ? word : null),
    clockOutTime: shift.clockOutTime || (word === 'checked_out' ? word : null),
  });
}
