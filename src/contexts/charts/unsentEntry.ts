import type { ChartRecord } from '@/api/charts/reads';
import type { Treatment, TreatmentFields } from '@/api/charts/treatments';
import type { Vital, VitalFields } from '@/api/charts/vitals';
import type { AccountId, LegacyUserId } from '@/lib/ids';
import type { Zone } from '@/lib/time/zoneTime';

/** What is done to a record at a time. */
export interface Step<Fields = object> {
  act: 'create' | 'correct' | 'delete';
  /** Of a correction, only what was changed. */
  fields: Partial<Fields>;
  /** Of a correction: the record as its writer saw it, as far as that is known. */
  was?: object;
  /** Who is put on the care team by it. */
  team: LegacyUserId[];
  /** It may have arrived, and stays as it is until the server has answered. */
  isSent?: boolean;
}

interface Entry<Fields> {
  /** Of the record, made once: sent twice, it is there once. */
  id: string;
  chartId: string;
  writer: AccountId | null;
  /** In their order. At most one has been sent, which is the first. */
  steps: Step<Fields>[];
  /** Why the server doesn't take it. */
  refusal?: string;
}
export interface VitalsEntry extends Entry<VitalFields> {
  kind: 'vitals';
}
export interface TreatmentEntry extends Entry<TreatmentFields & Giver> {
  kind: 'treatment';
  /** Of the event, for the notes. */
  zone?: Zone;
}
/** Left out, whoever gave it stays. */
type Giver = Partial<Pick<Treatment, 'performedBy' | 'performerName'>>;

/** What was done to vital signs or a treatment and the server doesn't have yet. */
export type UnsentEntry = VitalsEntry | TreatmentEntry;

/** What has never left the phone becomes one with what is done next. Nothing is left of a record that was never sent. */
export function withStep(steps: Step[], { was, ...done }: Step): Step[] {
  // What was never filled in is missing in a record that the server hasn't answered yet.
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

/** The chart as its writer knows it. What the server doesn't let them delete shows again. */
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

/** A colleague may have deleted what is corrected here. */
function shownOf<Shown extends Vital | Treatment>(known: Shown[], entry: UnsentEntry): Shown {
  const { id, chartId, writer, steps } = entry;
  const before = known.find((one) => one.id === id) ?? { enteredBy: writer, ...steps[0]?.was, id, chartId };
  return Object.assign({}, before, ...steps.map(({ fields }) => fields)) as Shown;
}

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
