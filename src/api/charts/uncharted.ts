import type { ActiveIncident } from '@/api/dispatch/activeIncident';
import { keep, ofDraft, readKept } from '@/services/data/reads';
import { besideDrafts, drafts } from '@/services/unsent/drafts';

import type { FieldCall, FieldChartRecord } from '../crew/fieldChart';

import type { NativeChart } from './chart';

/** The event from which somebody began to enter a patient. */
export interface Opener {
  eventId?: string;
  eventName?: string;
  /** About when the patient was seen, if they are charted afterwards. */
  seenAround?: string;
  timeZone?: string;
}

/** The call and the unit for which a crew enters a patient. */
export interface OfCall {
  incident: ActiveIncident;
  unitIdSearchable: string;
}

type Form = 'intake' | 'fast-track';

/** Somebody who was entered on this phone, and whose chart isn't known to have arrived. */
export interface UnchartedPatient {
  /** The draft's key. */
  key: string;
  /** Elena Rivera, Headache */
  who: string;
  /** Whether the chart was sent, and nobody knows if it has arrived. */
  mayBeThere: boolean;
  /** The form in which the user can go on with the patient. */
  form:
    | { kind: Form; startedAt: string; params: Opener & { continues: string } }
    | { kind: 'call'; call: OfCall };
}

/** The start of the drafts' keys for a form and an event. Patients who are charted afterwards have keys of their own. */
export const unchartedOf = (form: Form, { eventId = '', seenAround }: Opener = {}) =>
  `${form}-${seenAround ? 'missed-' : ''}${eventId}:`;
const FROM_FORM = /^(intake|fast-track)-(missed-)?(.*):/;

export const patientDraftOf = (incidentId: string) => `field-patient:${incidentId}`;

type Kept = Partial<OfCall> & {
  chartId: string;
  startedAt: string;
  mayBeThere?: boolean;
  /** Missing in older drafts. */
  opener?: Opener;
  data?: Described & { unknownDescriptor: string };
  form?: Described;
};

/** The uncharted patients of this phone, whichever form they were entered in. */
export async function findUncharted(): Promise<UnchartedPatient[]> {
  const beginnings = ['intake-', 'fast-track-', patientDraftOf('')];
  const found = await Promise.all(beginnings.map((beginning) => drafts.findAll<Kept>(beginning)));
  return Promise.all(found.flatMap((kept) => [...kept].map(([key, draft]) => toUncharted(key, draft))));
}

async function toUncharted(key: string, draft: Kept): Promise<UnchartedPatient> {
  const { incident, unitIdSearchable = '', chartId, startedAt, opener, data, form } = draft;
  const who = describePatient({ ...form, ...data, looks: data?.unknownDescriptor });
  const mayBeThere = draft.mayBeThere ?? (await besideDrafts.read(key)) !== null;
  if (incident) return { key, who, mayBeThere, form: { kind: 'call', call: { incident, unitIdSearchable } } };
  const [, kind, isMissed, eventId] = FROM_FORM.exec(key)!;
  const params = { eventId, ...(isMissed && { seenAround: startedAt }), ...opener, continues: chartId };
  return { key, who, mayBeThere, form: { kind: kind as Form, startedAt, params } };
}

/** The key of the draft for a call's short chart. */
export const fieldDraftOf = (incidentId: string, chartId = 'new') => `field-chart:${incidentId}:${chartId}`;

/** The beginning of the keys of a chart's drafts. */
export const entriesFor = (chartId: string) => `chart:${chartId}:`;

/**
 * The drafts for which a chart is named. Drafts of vitals and treatments were never finished. Without a disposition, the
 * chart can't be completed. Consents and transfers are settled by a colleague.
 */
const NAMED = /^chart:([^:]+):(signature|demographics):/;

/** A chart for which this phone holds unsaved entries. Another crew may have its patient by now. */
export interface UnsavedChart {
  /** The draft's key, or the beginning of the keys of several. */
  key: string;
  who: string;
  /** Whose short chart it is. Null if the entries were made in the whole chart. */
  call: FieldCall | null;
  chartId: string;
  /** The chart as it was when this phone last opened it. */
  known: FieldChartRecord | null;
}

export async function findUnsavedCharts(): Promise<UnsavedChart[]> {
  const [short, whole] = await Promise.all(['field-chart:', 'chart:'].map((start) => drafts.findAll(start)));
  const ids = new Set([...whole!.keys()].flatMap((key) => NAMED.exec(key)?.[1] ?? []));
  const found = await Promise.all([...[...short!.keys()].map(toUnsaved), ...[...ids].map(toUnsavedWhole)]);
  return found.filter((chart) => chart !== null);
}

/** Null if the chart was completed or deleted when this phone last saw it. */
async function toUnsavedWhole(chartId: string): Promise<UnsavedChart | null> {
  const key = entriesFor(chartId);
  const seen = await readKept<{ who: string; isOver: boolean }>(ofDraft(key));
  return seen?.isOver ? null : { key, who: seen?.who || 'A patient', call: null, chartId, known: null };
}

/** Keeps for a chart's drafts whose chart it is, and whether it is completed or deleted, also after a sign-out. */
export function keepSeen({ id, patientRecord, chartStatus, isDeleted }: NativeChart): void {
  keep(ofDraft(entriesFor(id)), { who: patientRecord, isOver: isDeleted || chartStatus === 'completed' });
}

async function toUnsaved(key: string): Promise<UnsavedChart> {
  const [, incidentId = '', chartId = ''] = key.split(':');
  const known = await readKept<FieldChartRecord>(ofDraft(key));
  const { patientRecord, referenceEvent = '', metByUnit } = known ?? {};
  const call = { eventId: referenceEvent, incidentId, unitIdSearchable: metByUnit ?? '' };
  return { key, who: patientRecord || 'A patient', call, chartId, known };
}

/** Keeps the short chart for its draft, which then names its patient also after a sign-out and without a network. */
export function keepOpened(incidentId: string, chart: FieldChartRecord): void {
  keep(ofDraft(fieldDraftOf(incidentId, chart.id)), chart);
}

interface Described {
  firstName?: string;
  lastName?: string;
  /** How somebody looks whose name nobody knows. */
  looks?: string;
  chiefComplaint?: string;
}

/** Elena Rivera, Headache */
export function describePatient({ firstName = '', lastName = '', looks, chiefComplaint }: Described): string {
  const name = `${firstName} ${lastName}`.trim() || looks || 'A patient without a name';
  return chiefComplaint ? `${name}, ${chiefComplaint}` : name;
}
