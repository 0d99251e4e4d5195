import type { ChartRecord } from '@/api/charts/reads';
import type { Treatment, TreatmentFields } from '@/api/charts/treatments';
import type { Vital, VitalFields } from '@/api/charts/vitals';
import type { AccountId, LegacyUserId } from '@/lib/ids';
import type { Zone } from '@/lib/time/zoneTime';

/** One change that a user has made to a record. */
export interface Step<Fields = object> {
  act: 'create' | 'correct' | 'delete';
  /** Of a correction, only what was changed. */
  fields: Partial<Fields>;
  /** Of a correction: the record as its writer saw it, as far as that is known. */
  was?: object;
  /** The people whom this step puts on the care team. */
  team: LegacyUserId[];
  /** The step was sent and may have arrived. It doesn't change any more until the server has answered. */
  isSent?: boolean;
}

interface Entry<Fields> {
  /** The record's id. It is made on the phone, so that a record that is sent twice is stored once. */
  id: string;
  chartId: string;
  writer: AccountId | null;
  /** The steps in the order in which they were made. Only the first one may have been sent. */
  steps: Step<Fields>[];
  /** Why the server has rejected the entry. */
  refusal?: string;
}
export interface VitalsEntry extends Entry<VitalFields> {
  kind: 'vitals';
}
export interface TreatmentEntry extends Entry<TreatmentFields & Giver> {
  kind: 'treatment';
  /** The event's time zone, for the line about the treatment in the chart's notes. */
  zone?: Zone;
}
/** Who gave the treatment. A correction that leaves this out doesn't change it. */
type Giver = Partial<Pick<Treatment, 'performedBy' | 'performerName'>>;

/** What was done to vital signs or a treatment and the server hasn't confirmed yet. */
export type UnsentEntry = VitalsEntry | TreatmentEntry;

/**
 * Adds a step. If the last one hasn't been sent yet, the two become one. Nothing is left if the user deletes a record that
 * was never sent.
 */
export function withStep(steps: Step[], { was, ...done }: Step): Step[] {
  // A record that the server hasn't answered yet lacks the values that were never filled in. They count as empty.
  const empty = Object.fromEntries(Object.keys(done.fields).map((name) => [name, null]));
  const next: Step = { ...done, was: was && { ...empty, ...was } };
  const last = steps.at(-1);
  if (!last || last.isSent) return [...steps, next];
  const before = steps.slice(0, -1);
  const isNew = last.act === 'create';
  if (next.act === 'delete') return isNew ? before : [...before, next];
  const seen = Object.entries(last.was ?? {}).filter(([name]) => name in last.fields);
  const joined: Step = {
    act: isNew ? 'create' : 'correct',
    fields: { ...last.fields, ...next.fields },
    was: { ...next.was, ...Object.fromEntries(seen) },
    team: [...new Set([...last.team, ...next.team])],
  };
  return [...before, joined];
}

type Documented = Pick<ChartRecord, 'vitals' | 'treatments'>;

/** A chart's records with the user's unsent changes. A record whose deletion the server has rejected shows again. */
export function withUnsent({ vitals, treatments }: Documented, unsent: UnsentEntry[]): Documented {
  for (const entry of unsent) {
    const { id, steps, refusal } = entry;
    if (steps.at(-1)?.act === 'delete') {
      if (refusal) continue;
      vitals = without(vitals, id);
      treatments = without(treatments, id);
    } else if (entry.kind === 'vitals') vitals = withVital(vitals, shownOf(vitals, entry));
    else treatments = withTreatment(treatments, shownOf(treatments, entry));
  }
  return { vitals, treatments };
}

/** The record with the entry's changes. If a colleague has deleted it, it is shown as the entry's writer saw it. */
function shownOf<Shown extends Vital | Treatment>(known: Shown[], entry: UnsentEntry): Shown {
  const { id, chartId, writer, steps } = entry;
  const before = known.find((one) => one.id === id) ?? { enteredBy: writer, ...steps[0]?.was, id, chartId };
  return Object.assign({}, before, ...steps.map(({ fields }) => fields)) as Shown;
}

export const without = <Shown extends { id: string }>(known: Shown[], id: string) =>
  known.filter((one) => one.id !== id);

/** Puts a new or corrected set among a chart's vital signs, the latest first. */
export const withVital = (vitals: Vital[], vital: Vital) =>
  [vital, ...without(vitals, vital.id)].sort(
    (one, other) => Date.parse(other.recordedAt) - Date.parse(one.recordedAt),
  );

export const withTreatment = (treatments: Treatment[], treatment: Treatment) =>
  [treatment, ...without(treatments, treatment.id)].sort(
    (one, other) => Date.parse(other.performedAt) - Date.parse(one.performedAt),
  );
