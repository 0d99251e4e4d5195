import { formatDateTime24 } from '@/lib/time/time24';
import type { Zone } from '@/lib/time/zoneTime';

import type { ChartPatch, NativeChart } from '../chart';

import { readAllergies, storeAllergies, type Allergies } from './allergies';
import { DISPOSITIONS, isRefusal, type DispositionKey } from './dispositions';

/** The dispositions that a provider can record. */
export type ClosingKey = Exclude<DispositionKey, 'FAST_TRACK'>;

/** What the forms of all dispositions ask for. Each fills its part. */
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

/** "None" stands alone. */
export function withParty(parties: readonly string[], party: string): string[] {
  if (parties.includes(party)) return parties.filter((other) => other !== party);
  return party === NOBODY ? [NOBODY] : [...parties.filter((other) => other !== NOBODY), party];
}

/** What the forms call what they ask for. */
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

/** As the forms write it. */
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

/** What is written there is about that one then. */
export const hasAnother = ({ disposition }: NativeChart, key: ClosingKey): boolean =>
  Boolean(disposition) && disposition !== DISPOSITIONS[key];

/** What a form begins with. Whoever has come back leaves anew, whatever was written then. */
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
    // The forms ask for different ones: an answer that can't be seen is none.
    partiesNotified: chart.dispositionPartiesNotified.filter((party) => parties.includes(party)),
  };
}

/**
 * Whether the stored time is that of this disposition. A pending transport has left one too, and a refusal is timed by
 * itself, so it has one only when it is corrected.
 */
function isTimeOf(key: ClosingKey, { disposition }: NativeChart): boolean {
  if (isRefusal(DISPOSITIONS[key])) return disposition === DISPOSITIONS[key];
  return Boolean(disposition) || key === 'TRANSPORTED';
}

const MINUTE_MS = 60_000;

/** The running minute isn't ahead, whatever its seconds are. */
export function isAhead(at: string, now: number): boolean {
  return Math.floor(Date.parse(at) / MINUTE_MS) > Math.floor(now / MINUTE_MS);
}

/** A discharge may be planned. */
export const hasLeft = ({ dischargeTime }: Pick<NativeChart, 'dischargeTime'>, now: number) =>
  Boolean(dischargeTime && !isAhead(dischargeTime, now));

/** What a disposition can't do without, beside its time. */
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

/** For who is still here, or again. What was written about how they left stays. */
export const NO_DISPOSITION: ChartPatch = {
  disposition: null,
  disposition_at: null,
  disposition_set_by: null,
  discharge_time: null,
};

/** What a disposition writes. It also ends the waiting for a transport. */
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
      // Who hasn't asked for them here leaves them to whoever does elsewhere.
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
  /** Null until it is known. */
  at: string | null;
}

/** The chart's time is then that of the other disposition, and no transport moves it. */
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

/** A time that lies ahead isn't written, and once there is a disposition its time can't be taken back. */
export function pendingTransportPatch(
  transport: PendingTransport,
  chart: NativeChart,
  now: number,
): ChartPatch {
  const { at } = transport;
  const isWritten = !isTimedOtherwise(chart) && (at ? !isAhead(at, now) : !chart.disposition);
  return { ...transportColumns(transport), ...(isWritten && { disposition_at: at }) };
}

/** Why a patient may not be the one to refuse. */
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
