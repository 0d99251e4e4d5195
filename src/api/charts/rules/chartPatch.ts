import { mapRowToNativeChart, type ChartPatch, type ChartRow, type NativeChart } from '../chart';
import { DISPOSITIONS } from './dispositions';

/** The disposition also decides whether the patient counts as deceased, unless the patch says so itself. */
export function withDeceased(patch: ChartPatch): ChartPatch {
  if (!('disposition' in patch) || 'patient_deceased' in patch) return patch;
  return { ...patch, patient_deceased: patch.disposition === DISPOSITIONS.DECEASED };
}

/** The chart as it reads after the columns were written. */
export function patchedChart(chart: NativeChart, patch: ChartPatch): NativeChart {
  const written = mapRowToNativeChart(patch as ChartRow);
  const fields = Object.keys(patch).map(fieldOf) as (keyof NativeChart)[];
  const changes = fields.filter((field) => field in written).map((field) => [field, written[field]]);
  return { ...chart, ...(Object.fromEntries(changes) as Partial<NativeChart>) };
}

function fieldOf(column: string): string {
  return column.replace(/_(\w)/g, (_, letter: string) => letter.toUpperCase());
}
