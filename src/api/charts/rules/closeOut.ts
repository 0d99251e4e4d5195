import { formatDateTime24 } from '@/lib/time/time24';
import type { Zone } from '@/lib/time/zoneTime';

import type { ChartPatch, NativeChart } from '../chart';

import { readAllergies, storeAllergies, type Allergies } from './allergies';
import { DISPOSITIONS, isRefusal, type DispositionKey } from './dispositions';

/** The dispositions that a provider can record. */
export type ClosingKey = Exclude<DispositionKey, 'FAST_TRACK'>;

/** The fields of all disposition forms. Each form shows some of them. */
export interface DispositionEntry {
  /** When the patient left the crew's care. */
  at: string;
  allergies: Allergies;
  careSuggested: string;
  refusalReason: string;
  /** 'als' or 'bls', or empty. */
  transportLevel: string;
  transportAgency: string;
  transportUnit: string;
  destination: string;
  lastSeenStatus: string;
  narrative: string;
  partiesNotified: string[];
}

interface Choice {
  /** Stored with the chart. */
  key: string;
  label: string;
}

export const MENTAL_STATUSES: readonly Choice[] = [
  { key: 'alert', label: 'Alert' },
  { key: 'altered', label: 'Altered' },
  { key: 'impaired', label: 'Impaired' },
  { key: 'unknown', label: 'Unknown' },
];

const NOBODY = 'none';

export const PARTIES = {
  ELOPED: [
    { key: 'security', label: 'Security' },
    { key: 'medical_lead', label: 'Medical Lead' },
    { key: 'ems_on_scene', label: 'EMS On Scene' },
    { key: NOBODY, label: 'None' },
  ],
  DECEASED: [
    { key: 'medical_lead', label: 'Medical Lead' },
    { key: 'ems_on_scene', label: 'EMS On Scene' },
    { key: 'security', label: 'Security' },
    { key: 'family', label: 'Family' },
    { key: 'coroner_me', label: 'Coroner / ME' },
  ],
} satisfies Partial<Record<ClosingKey, readonly Choice[]>>;

/** Adds a notified party, or removes it. "None" stands alone. */
export function withParty(parties: readonly string[], party: string): string[] {
  if (parties.includes(party)) return parties.filter((other) => other !== party);
  return party === NOBODY ? [NOBODY] : [...parties.filter((other) => other !== NOBODY), party];
}

/** The fields' names in the forms. */
export const DISPOSITION_LABELS: Record<keyof DispositionEntry, string> = {
  at: 'Time',
  allergies: 'Allergies',
  careSuggested: 'Care Suggested',
  refusalReason: 'Reason for Refusal',
  transportLevel: 'Level of Care',
  transportAgency: 'Transport Agency',
  transportUnit: 'Transport Unit',
  destination: 'Destination Hospital',
  lastSeenStatus: 'Last Known Mental Status',
  narrative: 'Narrative',
  partiesNotified: 'Parties Notified',
};

/** The entry as the forms show it. */
export function dispositionInWords(
  entry: DispositionEntry,
  zone: Zone,
): Record<keyof DispositionEntry, string> {
  const labelOf = (choices: readonly Choice[], chosen: string) =>
    choices.find(({ key }) => key === chosen)?.label ?? chosen;
  const parties = [...PARTIES.ELOPED, ...PARTIES.DECEASED];
  return {
    ...entry,
    at: entry.at && formatDateTime24(entry.at, zone),
    allergies: storeAllergies(entry.allergies.answer, entry.allergies.list) ?? '',
    transportLevel: entry.transportLevel.toUpperCase(),
    lastSeenStatus: labelOf(MENTAL_STATUSES, entry.lastSeenStatus),
    partiesNotified: entry.partiesNotified.map((party) => labelOf(parties, party)).join(', '),
  };
}

/** Whether the chart has another disposition, to which its details then belong. */
export const hasAnother = ({ disposition }: NativeChart, key: ClosingKey): boolean =>
  Boolean(disposition) && disposition !== DISPOSITIONS[key];

/**
 * What a form begins with. Of another disposition, or of one that ended when the patient came back, at most the time and a
 * transport's details are taken over.
 */
export function dispositionEntry(chart: NativeChart, key: ClosingKey, openedAt: string): DispositionEntry {
  const { answer, list } = readAllergies(chart.allergies);
  const asksWhom = key === 'ELOPED' || key === 'DECEASED';
  const isAnother = chart.disposition !== DISPOSITIONS[key];
  const parties = asksWhom && !isAnother ? PARTIES[key].map((party) => party.key) : [];
  const own = (text: string | null) => (isAnother ? '' : (text ?? ''));
  return {
    at: (isTimeOf(key, chart) && chart.dispositionAt) || openedAt,
    allergies: { answer, list },
    careSuggested: own(chart.dispositionCareSuggested),
    refusalReason: own(chart.dispositionRefusalReason),
    transportLevel: chart.transportLevel ?? '',
    transportAgency: chart.offsiteTransportAgency ?? '',
    transportUnit: chart.transportUnitId ?? '',
    destination: chart.offsiteTransportDestination ?? '',
    lastSeenStatus: own(chart.dispositionLastSeenStatus),
    narrative: own(chart.dispositionNarrative),
    // Each form offers other parties. One that this form can't show is no answer.
    partiesNotified: chart.dispositionPartiesNotified.filter((party) => parties.includes(party)),
  };
}

/**
 * Whether a form takes over the chart's stored time. Without a disposition, that is the time of a pending transport. The
 * form of a refusal takes over only the time of that same refusal.
 */
function isTimeOf(key: ClosingKey, { disposition }: NativeChart): boolean {
  if (isRefusal(DISPOSITIONS[key])) return disposition === DISPOSITIONS[key];
  return Boolean(disposition) || key === 'TRANSPORTED';
}

const MINUTE_MS = 60_000;

/** Whether a time is in the future. The current minute isn't, whatever the seconds are. */
export function isAhead(at: string, now: number): boolean {
  return Math.floor(Date.parse(at) / MINUTE_MS) > Math.floor(now / MINUTE_MS);
}

/** Whether the patient is gone. A discharge time in the future is only planned. */
export const hasLeft = ({ dischargeTime }: Pick<NativeChart, 'dischargeTime'>, now: number) =>
  Boolean(dischargeTime && !isAhead(dischargeTime, now));

/** The fields that a disposition requires, besides its time. */
export const NEEDED: Record<ClosingKey, readonly Exclude<keyof DispositionEntry, 'at' | 'allergies'>[]> = {
  DISCHARGE: [],
  REFUSED_CARE: ['careSuggested', 'refusalReason'],
  REFUSED_TRANSPORT: ['refusalReason'],
  TRANSPORTED: ['transportLevel', 'transportAgency', 'transportUnit', 'destination'],
  ELOPED: ['lastSeenStatus', 'narrative', 'partiesNotified'],
  DECEASED: ['narrative', 'partiesNotified'],
};

/** Whether the form has all that its disposition needs. */
export function isDispositionComplete(key: ClosingKey, entry: DispositionEntry, now: number): boolean {
  const isTimely = key === 'DISCHARGE' || !isAhead(entry.at, now);
  const isFilled = (value: string | string[]) =>
    (typeof value === 'string' ? value.trim() : value).length > 0;
  return isTimely && NEEDED[key].every((name) => isFilled(entry[name]));
}

/** For a patient who is still in care, or again. The details of the old disposition stay in the chart. */
export const NO_DISPOSITION: ChartPatch = {
  disposition: null,
  disposition_at: null,
  disposition_set_by: null,
  discharge_time: null,
};

/** The columns that a disposition sets. It also ends a pending transport. */
export function dispositionPatch(key: ClosingKey, entry: DispositionEntry, chart: NativeChart): ChartPatch {
  return {
    disposition: DISPOSITIONS[key],
    disposition_at: entry.at,
    discharge_time: entry.at,
    pending_transport: false,
    ...detailColumns(key, entry, chart),
  };
}

function detailColumns(key: ClosingKey, entry: DispositionEntry, chart: NativeChart): ChartPatch {
  const notified = {
    disposition_narrative: entry.narrative.trim(),
    disposition_parties_notified: entry.partiesNotified,
  };
  switch (key) {
    case 'DISCHARGE': {
      const { answer, list } = entry.allergies;
      const allergies = storeAllergies(answer, list);
      // A question that isn't answered here must not clear the allergies that others have entered.
      return answer === null || allergies === chart.allergies ? {} : { allergies };
    }
    case 'REFUSED_CARE':
      return {
        disposition_care_suggested: entry.careSuggested.trim(),
        disposition_refusal_reason: entry.refusalReason.trim(),
      };
    case 'REFUSED_TRANSPORT':
      return { disposition_refusal_reason: entry.refusalReason.trim() };
    case 'TRANSPORTED':
      return transportColumns(entry);
    case 'ELOPED':
      return { ...notified, disposition_last_seen_status: entry.lastSeenStatus };
    case 'DECEASED':
      return { ...notified, patient_deceased: true };
  }
}

export type TransportDetails = Pick<
  DispositionEntry,
  'transportLevel' | 'transportAgency' | 'transportUnit' | 'destination'
>;

function transportColumns(details: TransportDetails): ChartPatch {
  return {
    transport_level: details.transportLevel || null,
    offsite_transport_agency: details.transportAgency.trim() || null,
    transport_unit_id: details.transportUnit.trim() || null,
    offsite_transport_destination: details.destination.trim() || null,
  };
}

export interface PendingTransport extends TransportDetails {
  /** Null until the transport's time is known. */
  at: string | null;
}

/** Whether the chart's time is that of a disposition other than a transport. Details of a transport then don't change it. */
export const isTimedOtherwise = ({ disposition }: Pick<NativeChart, 'disposition'>) =>
  Boolean(disposition) && disposition !== DISPOSITIONS.TRANSPORTED;

export function pendingTransportOf(chart: NativeChart): PendingTransport {
  return {
    transportLevel: chart.transportLevel ?? '',
    transportAgency: chart.offsiteTransportAgency ?? '',
    transportUnit: chart.transportUnitId ?? '',
    destination: chart.offsiteTransportDestination ?? '',
    at: isTimedOtherwise(chart) ? null : chart.dispositionAt,
  };
}

/** A time in the future isn't written, and the time of a disposition can't be cleared. */
export function pendingTransportPatch(
  transport: PendingTransport,
  chart: NativeChart,
  now: number,
): ChartPatch {
  const { at } = transport;
  const isWritten = !isTimedOtherwise(chart) && (at ? !isAhead(at, now) : !chart.disposition);
  return { ...transportColumns(transport), ...(isWritten && { disposition_at: at }) };
}

/** Why a patient may not be able to refuse care alone. */
export interface RefusalDoubt {
  badge: string;
  warning: string;
}

export function refusalDoubt({
  minor,
  decisionalCapacityBool: hasCapacity,
}: Pick<NativeChart, 'minor' | 'decisionalCapacityBool'>): RefusalDoubt | null {
  if (minor)
    return {
      badge: 'Minor — guardian acknowledgement required',
      warning: 'This patient is a minor — a guardian must consent to refusal.',
    };
  if (hasCapacity === false)
    return {
      badge: 'Capacity impaired — acknowledgement required',
      warning:
        'Decisional capacity is documented as impaired — the patient cannot legally refuse care without reassessment.',
    };
  if (hasCapacity === null)
    return {
      badge: 'Capacity not assessed — acknowledgement required',
      warning:
        'Decisional capacity has not been documented — the patient cannot legally refuse care without an assessment.',
    };
  return null;
}
