import type { Database, Json } from '@sentrova/api';

import { randomUuid } from '@/lib/randomUuid';
import { getDataClient } from '@/services/supabaseData';

import { insertOnce } from './insertOnce';

export interface Injury {
  id: string;
  chartId: string;
  bodySide: string;
  bodyRegion: string;
  bodySubregion: string | null;
  bodyCoords: Json | null;
  injuryType: string;
  photoUrl: string | null;
  notes: string | null;
}

export type InjuryFields = Pick<Injury, 'bodySide' | 'bodyRegion' | 'injuryType'> &
  Partial<Omit<Injury, 'id' | 'chartId'>>;

export const toInjury = (row: Database['public']['Tables']['chart_injuries']['Row']): Injury => ({
  id: row.id,
  chartId: row.chart_id,
  bodySide: row.body_side ?? '',
  bodyRegion: row.body_region ?? '',
  bodySubregion: row.body_subregion,
  bodyCoords: row.body_coords,
  injuryType: row.injury_type ?? '',
  photoUrl: row.photo_url,
  notes: row.notes,
});

export async function fetchInjuriesForChart(chartId: string): Promise<Injury[]> {
  const { data } = await getDataClient()
    .from('chart_injuries')
    .select('*')
    .eq('chart_id', chartId)
    .throwOnError();
  return data.map(toInjury);
}

export async function addInjury(chartId: string, fields: InjuryFields, id = randomUuid()): Promise<Injury> {
  const row = await insertOnce('chart_injuries', {
    id,
    chart_id: chartId,
    body_side: fields.bodySide,
    body_region: fields.bodyRegion,
    body_subregion: fields.bodySubregion ?? null,
    body_coords: fields.bodyCoords ?? null,
    injury_type: fields.injuryType,
    photo_url: fields.photoUrl ?? null,
    notes: fields.notes ?? null,
  });
  return toInjury(row);
}
