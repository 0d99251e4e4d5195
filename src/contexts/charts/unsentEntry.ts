import type { ChartRecord } from '@/api/charts/reads';
import type { Treatment, TreatmentFields } from '@/api/charts/treatments';
import type { Vital, VitalFields } from '@/api/charts/vitals';
import type { AccountId, LegacyUserId } from '@/lib/ids';
import type { Zone } from '@/lib/time/zoneTime';

interface Entry<Fields> {
  /** Of the record, made once: sent twice, it is there once. */
  id: string;
  chartId: string;
  /** When it was done for the patient. */
  at: string;
  /** The chart had it before: then the fields are only what was changed. */
  isCorrection: boolean;
  fields: Partial<Fields>;
  /** How it was sent last, without an answer: it may have arrived. */
  sent?: Partial<Fields>;
  /** Of a correction: what the record held. */
  was?: Partial<Fields>;
  writer: AccountId | null;
  /** Who is put on the care team by it. */
  team: LegacyUserId[];
  /** Why the server doesn't take it. */
  refusal?: string;
}
export interface VitalsEntry extends Entry<VitalFields> {
  kind: 'vitals';
}
export interface TreatmentEntry extends Entry<TreatmentFields> {
  kind: 'treatment';
  /** Left out, whoever gave it stays. */
  performedBy?: AccountId | null;
  performerName?: string | null;
  /** Of the event, for the notes. */
  zone: Zone;
}
/** Vital signs or a treatment that the server doesn't have yet. */
export type UnsentEntry = VitalsEntry | TreatmentEntry;

type Documented = Pick<ChartRecord, 'vitals' | 'treatments'>;

/** The chart as its writer knows it. */
export function withUnsent({ vitals, treatments }: Documented, unsent: UnsentEntry[]): Documented {
  for (const entry of unsent) {
    if (entry.kind === 'vitals') vitals = withVital(vitals, { ...shownOf(vitals, entry), ...entry.fields });
    else
      treatments = withTreatment(treatments, {
        ...shownOf(treatments, entry),
        ...entry.fields,
        ...giverIn(entry),
      });
  }
  return { vitals, treatments };
}

/** A colleague may have deleted what is corrected here. */
const shownOf = <Shown extends Vital | Treatment>(
  known: Shown[],
  { id, chartId, at, writer }: UnsentEntry,
): Shown =>
  known.find((one) => one.id === id) ??
  ({ id, chartId, recordedAt: at, performedAt: at, enteredBy: writer } as unknown as Shown);

const giverIn = ({ performedBy, performerName = null }: TreatmentEntry) =>
  performedBy === undefined ? {} : { performedBy, performerName };

export const without = <Shown extends { id: string }>(known: Shown[], id: string) =>
  known.filter((one) => one.id !== id);

/** With this one, new or corrected. The latest comes first. */
export const withVital = (vitals: Vital[], vital: Vital) =>
  [vital, ...without(vitals, vital.id)].sort(
    (one, other) => Date.parse(other.recordedAt) - Date.parse(one.recordedAt),
  );

export const withTreatment = (treatments: Treatment[], treatment: Treatment) =>
  [treatment, ...without(treatments, treatment.id)].sort(
    (one, other) => Date.parse(other.performedAt) - Date.parse(one.performedAt),
  );
