import type { Database } from '@sentrova/api';

import type { AccountId } from '@/lib/ids';
import { randomUuid } from '@/lib/randomUuid';
import { messageOf } from '@/lib/text/errorText';
import type { Read } from '@/services/data/reads';
import { getDataClient } from '@/services/supabaseData';

import { insertOnce } from './insertOnce';
import { buildPerformerNameMap, collectPerformerIds, resolvePerformerName } from './performers';
import { columnsOf } from './rules/columns';
import { deleteRecord, updateRecord } from './changeRecord';
import { writersOf, type Writers } from './writers';

/** Where on the body an IV sits, as the body map names it. */
export interface BodyCoords {
  regionId: string;
  regionLabel: string;
  subRegionId?: string;
  subRegionLabel?: string;
}

export interface Treatment extends Writers {
  id: string;
  chartId: string;
  performedAt: string;
  performedBy: AccountId | null;
  performerName: string | null;
  /** The key of a `TreatmentType`. */
  treatmentType: string;
  ivGauge: string | null;
  ivSite: string | null;
  ivBodyCoords: BodyCoords | null;
  medName: string | null;
  medDose: string | null;
  /** The unit of `medDose`: "mg". */
  medDoseUnit: string | null;
  medRoute: string | null;
  medLocation: string | null;
  oxygenLpm: number | null;
  oxygenDevice: string | null;
  sutureCount: number | null;
  sutureLocation: string | null;
  otcName: string | null;
  otcDose: string | null;
  notes: string | null;
}

type NotEntered = 'id' | 'chartId' | 'performedBy' | 'performerName' | keyof Writers;
export type TreatmentFields = { performedAt: string; treatmentType: string } & Partial<
  Omit<Treatment, NotEntered | 'performedAt' | 'treatmentType'>
>;

export interface TreatmentType {
  key: string;
  name: string;
  icon: string;
  level: 'BLS' | 'ALS';
  sortOrder: number;
}

type TreatmentRow = Database['public']['Tables']['chart_treatments']['Row'];

export function toTreatment(row: TreatmentRow, performerName: string | null = null): Treatment {
  return {
    id: row.id,
    chartId: row.chart_id,
    performedAt: row.performed_at,
    performedBy: row.performed_by,
    performerName,
    treatmentType: row.treatment_type,
    ivGauge: row.iv_gauge,
    ivSite: row.iv_site,
    ivBodyCoords: row.iv_body_coords as BodyCoords | null,
    medName: row.med_name,
    medDose: row.med_dose,
    medDoseUnit: row.med_dose_unit,
    medRoute: row.med_route,
    medLocation: row.med_location,
    oxygenLpm: row.oxygen_lpm,
    oxygenDevice: row.oxygen_device,
    sutureCount: row.suture_count,
    sutureLocation: row.suture_location,
    otcName: row.otc_name,
    otcDose: row.otc_dose,
    notes: row.notes,
    ...writersOf(row),
  };
}

export const toTreatmentRow = (fields: TreatmentFields) => ({
  performed_at: fields.performedAt,
  treatment_type: fields.treatmentType,
  ...columnsOf(fields),
});

const treatments = () => getDataClient().from('chart_treatments');

/** The newest first. */
export async function fetchTreatmentsForChart(chartId: string): Promise<Treatment[]> {
  const { data } = await treatments()
    .select('*')
    .eq('chart_id', chartId)
    .order('performed_at', { ascending: false })
    .throwOnError();
  const names = await fetchPerformerNames(collectPerformerIds(data));
  return data.map((row) => toTreatment(row, resolvePerformerName(names, row.performed_by)));
}

export async function fetchPerformerNames(ids: AccountId[]): Promise<Map<AccountId, string>> {
  if (ids.length === 0) return new Map();
  const { data, error } = await getDataClient().from('chat_users').select('id, full_name').in('id', ids);
  if (error) console.warn('[supabaseCharts] performer names error:', messageOf(error));
  return buildPerformerNameMap(data ?? []);
}

/** The form makes the id once: sent again, it stays one treatment. */
export async function addTreatment(
  chartId: string,
  fields: TreatmentFields,
  performedBy: AccountId | null = null,
  id = randomUuid(),
): Promise<Treatment> {
  const row = { id, chart_id: chartId, performed_by: performedBy, ...toTreatmentRow(fields) };
  return toTreatment(await insertOnce('chart_treatments', row));
}

/** Writes only the given values: others may have changed the rest. Null clears a value. For `asRead` see `updateRecord`. */
export async function updateTreatment(
  treatmentId: string,
  changes: Partial<TreatmentFields>,
  performedBy?: AccountId | null,
  asRead?: Treatment,
): Promise<Treatment> {
  const row = { ...columnsOf(changes), ...(performedBy !== undefined && { performed_by: performedBy }) };
  return toTreatment(await updateRecord('chart_treatments', treatmentId, row, asRead));
}

export async function deleteTreatment(treatmentId: string, chartId: string): Promise<void> {
  await deleteRecord('chart_treatments', treatmentId, chartId);
}

/** Kept on the phone: care goes on without a network. */
export const treatmentTypes: Read<TreatmentType[]> = {
  name: ['treatment-types'],
  load: () => fetchTreatmentTypes(),
  isKept: true,
};

let catalogue: TreatmentType[] | null = null;

/** The types of treatment in the order in which they are offered. They are read once per start. */
export async function fetchTreatmentTypes(): Promise<TreatmentType[]> {
  if (catalogue) return catalogue;
  const { data } = await getDataClient()
    .from('treatment_types')
    .select('key, name, icon, level, sort_order')
    .eq('is_active', true)
    .not('key', 'is', null)
    .order('sort_order')
    .throwOnError();
  catalogue = data.map((row) => ({
    key: row.key!,
    name: row.name,
    icon: row.icon ?? 'medkit-outline',
    level: row.level === 'ALS' ? 'ALS' : 'BLS',
    sortOrder: row.sort_order,
  }));
  return catalogue;
}
