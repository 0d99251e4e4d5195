import type { Database } from '@sentrova/api';

import type { AccountId } from '@/lib/ids';
import { randomUuid } from '@/lib/randomUuid';
import { getDataClient } from '@/services/supabaseData';

import { insertOnce } from './insertOnce';
import { columnsOf } from './rules/columns';
import { deleteRecord, updateRecord } from './changeRecord';
import { writersOf, type Writers } from './writers';

/** One set of vital signs. */
export interface Vital extends Writers {
  id: string;
  chartId: string;
  recordedAt: string;
  recordedBy: AccountId | null;
  systolicBp: number | null;
  diastolicBp: number | null;
  heartRate: number | null;
  hrRhythm: string | null;
  hrQuality: string | null;
  respRate: number | null;
  respQuality: string | null;
  respEffort: string | null;
  spo2: number | null;
  bloodGlucose: number | null;
  temperature: number | null;
  etco2: number | null;
  notes: string | null;
}

export type VitalFields = { recordedAt: string } & Partial<
  Omit<Vital, 'id' | 'chartId' | 'recordedBy' | 'recordedAt' | keyof Writers>
>;

type VitalTable = Database['public']['Tables']['chart_vitals'];

export const toVital = (row: VitalTable['Row']): Vital => ({
  id: row.id,
  chartId: row.chart_id,
  recordedAt: row.recorded_at,
  recordedBy: row.recorded_by,
  systolicBp: row.systolic_bp,
  diastolicBp: row.diastolic_bp,
  heartRate: row.heart_rate,
  hrRhythm: row.hr_rhythm,
  hrQuality: row.hr_quality,
  respRate: row.resp_rate,
  respQuality: row.resp_quality,
  respEffort: row.resp_effort,
  spo2: row.spo2,
  bloodGlucose: row.blood_glucose,
  temperature: row.temperature,
  etco2: row.etco2,
  notes: row.notes,
  ...writersOf(row),
});

const vitals = () => getDataClient().from('chart_vitals');

/** The newest first. */
export async function fetchVitalsForChart(chartId: string): Promise<Vital[]> {
  const { data } = await vitals()
    .select('*')
    .eq('chart_id', chartId)
    .order('recorded_at', { ascending: false })
    .throwOnError();
  return data.map(toVital);
}

/** The form makes the id once: sent again, it stays one set. */
export async function addVital(
  chartId: string,
  fields: VitalFields,
  recordedBy: AccountId | null = null,
  id = randomUuid(),
): Promise<Vital> {
  const recorded = { recorded_by: recordedBy, recorded_at: fields.recordedAt };
  const row = { id, chart_id: chartId, ...recorded, ...columnsOf(fields) };
  return toVital(await insertOnce('chart_vitals', row));
}

/** Writes only the given values: others may have changed the rest. Null clears a value. For `asRead` see `updateRecord`. */
export async function updateVital(
  vitalId: string,
  changes: Partial<VitalFields>,
  asRead?: Vital,
): Promise<Vital> {
  return toVital(await updateRecord('chart_vitals', vitalId, columnsOf(changes), asRead));
}

export async function deleteVital(vitalId: string, chartId: string): Promise<void> {
  await deleteRecord('chart_vitals', vitalId, chartId);
}
