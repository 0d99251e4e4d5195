import type { ChartCard } from '@/api/charts/eventCharts';
import { deriveGuardianAuthState } from '@/api/charts/rules/guardianState';
import { formatEventTime } from '@/lib/time/eventTime';
import { formatTime24 } from '@/lib/time/time24';
import type { Zone } from '@/lib/time/zoneTime';

import type { DeletionRequest, IncomingUnit, TransferRequest, UnfinishedHours } from './attention';

/** One line of what somebody should act on now. */
export interface AttentionItem {
  id: string;
  severity: 'error' | 'warning' | 'info';
  title: string;
  subtitle: string;
  icon:
    | 'time-outline'
    | 'alert-circle-outline'
    | 'car-outline'
    | 'swap-horizontal-outline'
    | 'shield-checkmark-outline'
    | 'shield-half-outline'
    | 'trash-outline';
  /** Of items with the same severity, the later ones come first. */
  occurredAt: string | null;
  opens:
    | { what: 'check out'; hours: UnfinishedHours }
    | { what: 'hours'; timesheetId: string }
    | { what: 'receive' }
    | { what: 'chart'; chartId: string; patientName?: string; isMine?: boolean; tab?: 'details' };
}

const MINUTE_MS = 60_000;
const MISSED_CHECKOUT_GRACE_MINUTES = 15;

/** Reminds a provider who has forgotten to check out. Null while they may still be at work. */
export function missedCheckOutItem(hours: UnfinishedHours, now: number): AttentionItem | null {
  const { timesheetId, wasClosedBySystem, scheduledEnd, checkInTime, eventName, timeZone } = hours;
  const overdue = scheduledEnd ? Math.floor((now - Date.parse(scheduledEnd)) / MINUTE_MS) : 0;
  if (!wasClosedBySystem && overdue <= MISSED_CHECKOUT_GRACE_MINUTES) return null;
  const end = scheduledEnd ? formatEventTime(new Date(scheduledEnd), timeZone) : '';
  return {
    id: timesheetId,
    severity: 'warning',
    ...(wasClosedBySystem
      ? { title: 'System auto-closed your shift', icon: 'time-outline' }
      : { title: 'Forgot to check out?', icon: 'alert-circle-outline' }),
    subtitle: eventName ? `${eventName} · scheduled end ${end}` : `Scheduled end ${end}`,
    occurredAt: scheduledEnd ?? checkInTime,
    opens: wasClosedBySystem ? { what: 'hours', timesheetId } : { what: 'check out', hours },
  };
}

export function incomingUnitItem(unit: IncomingUnit, facilityName: string): AttentionItem {
  const call = unit.incidentNum ? ` · incident #${unit.incidentNum}` : '';
  const comes = unit.direction !== 'unknown';
  const does = unit.unitStatus === 'Arrival' ? 'Arrived with' : 'Transporting';
  return {
    id: `incoming_unit:${unit.id}`,
    severity: comes ? 'warning' : 'info',
    title: comes ? `Incoming: ${unit.unitLabel}` : `${unit.unitLabel} · ${does} a patient`,
    subtitle: whereItIs(unit, facilityName) + call,
    icon: unit.direction === 'pickup' ? 'swap-horizontal-outline' : 'car-outline',
    occurredAt: unit.since,
    opens: { what: 'receive' },
  };
}

function whereItIs({ direction, unitStatus }: IncomingUnit, facilityName: string): string {
  if (direction === 'unknown') return 'No destination given';
  if (direction === 'inbound') {
    return `${unitStatus === 'Arrival' ? 'Arriving at' : 'Transporting to'} ${facilityName}`;
  }
  if (unitStatus === 'On Scene') return 'On scene at your tent';
  return unitStatus === 'Patient Contact'
    ? 'Patient contact at your tent'
    : 'En route to your tent for transfer';
}

/** A guardian's "no" must not read like a "yes". */
export function guardianItem(chart: ChartCard, zone: Zone): AttentionItem {
  const { id, patientName, guardian, isMine } = chart;
  const answeredAt = guardian?.completedAt ?? null;
  const state = deriveGuardianAuthState(true, guardian);
  const hasAgreed = state?.tone === 'done';
  const answers = state?.label.split(' · ').slice(1) ?? [];
  return {
    id: `guardian_auth:${id}`,
    severity: hasAgreed ? 'info' : 'warning',
    title: state?.cardLabel ?? '',
    subtitle: [patientName || 'Minor patient', answeredAt && formatTime24(answeredAt, zone), ...answers]
      .filter(Boolean)
      .join(' · '),
    icon: hasAgreed ? 'shield-checkmark-outline' : 'shield-half-outline',
    occurredAt: answeredAt,
    opens: { what: 'chart', chartId: id, patientName, isMine, tab: 'details' },
  };
}

export function transferItem({ patient, facilityName }: TransferRequest): AttentionItem {
  const { id, patientName, chiefComplaint, intakeTime, isMine } = patient;
  return {
    id: `transfer:${id}`,
    severity: 'warning',
    title: `Transfer request from ${facilityName ?? 'a crew'}`,
    subtitle: [patientName || 'Unknown Patient', chiefComplaint].filter(Boolean).join(' · '),
    icon: 'swap-horizontal-outline',
    occurredAt: intakeTime,
    opens: { what: 'chart', chartId: id, patientName, isMine },
  };
}

export function deletionItem({ chartId, patientName, requestedAt }: DeletionRequest): AttentionItem {
  return {
    id: `chart_deletion:${chartId}`,
    severity: 'warning',
    title: 'Deletion request',
    subtitle: `${patientName ?? 'Chart'} · awaiting approval`,
    icon: 'trash-outline',
    occurredAt: requestedAt,
    opens: { what: 'chart', chartId, patientName: patientName ?? undefined },
  };
}

const SEVERITY_RANK = { error: 0, warning: 1, info: 2 };

export function compareItems(one: AttentionItem, other: AttentionItem): number {
  const time = ({ occurredAt }: AttentionItem) => (occurredAt ? Date.parse(occurredAt) : 0);
  return SEVERITY_RANK[one.severity] - SEVERITY_RANK[other.severity] || time(other) - time(one);
}
