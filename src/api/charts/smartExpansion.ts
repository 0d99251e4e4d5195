import { formatTime24 } from '@/lib/time/time24';
import type { Zone } from '@/lib/time/zoneTime';
import { getDataClient } from '@/services/supabaseData';

import type { TreatmentFields } from './treatments';

/** "{site? in {site}}": only for a treatment that has a site. */
const OPTIONAL_GROUP = /\{(\w+)\?\s*((?:[^{}]|\{[^{}]*\})*)\}/g;
const PLACEHOLDER = /\{(\w+)\}/g;

/** The sentence that a treatment adds to the notes: "IV 18g in L AC at 14:05". */
export function resolveExpansionTemplate(template: string, fields: TreatmentFields, zone?: Zone): string {
  const values: Record<string, unknown> = {
    time: formatTime24(fields.performedAt, zone),
    med_name: fields.medName || drugIn(fields.notes),
    dose: [fields.medDose, fields.medDoseUnit].filter(Boolean).join(' '),
    route: fields.medRoute,
    location: fields.medLocation,
    otc_name: fields.otcName,
    otc_dose: fields.otcDose,
    // Some templates have a "g" after the gauge, and so do the gauges that forms offer.
    gauge: fields.ivGauge?.replace(template.includes('{gauge}g') ? /g$/ : '', ''),
    site: fields.ivSite,
    lpm: fields.oxygenLpm,
    device: fields.oxygenDevice,
    count: fields.sutureCount,
    suture_location: fields.sutureLocation,
    notes: fields.notes,
  };
  const valueOf = (name: string) => (Object.hasOwn(values, name) ? String(values[name] ?? '') : '');
  const fill = (text: string) => text.replace(PLACEHOLDER, (_, name: string) => valueOf(name));
  const used = fields.ivGauge ? template : template.replace('{gauge}g', '');
  const withGroups = used.replace(OPTIONAL_GROUP, (_, name: string, inner: string) =>
    valueOf(name) ? ` ${fill(inner).trim()}` : '',
  );
  return fill(withGroups)
    .replace(/\s{2,}/g, ' ')
    .trim();
}

/** The drug that the notes name if it isn't in the list. The notes may also have a line about the IV: "Via 18g Left AC". */
export const drugIn = (notes?: string | null) =>
  notes?.split('\n').find((line) => line.trim() && !line.startsWith('Via '));

/** Adds the treatment's sentence at the end of the chart's treatment notes: once, when the treatment is named. */
export async function appendSmartExpansion(
  chartId: string,
  fields: TreatmentFields,
  treatmentId?: string,
  /** Of the event: others read the notes on phones of their own. */
  zone?: Zone,
): Promise<void> {
  const { data } = await getDataClient()
    .from('treatment_types')
    .select('smart_expansion')
    .eq('key', fields.treatmentType)
    .maybeSingle()
    .throwOnError();
  const sentence = resolveExpansionTemplate(data?.smart_expansion ?? '', fields, zone);
  if (!sentence) return;
  await getDataClient()
    .rpc('append_treatment_note', { p_chart_id: chartId, p_text: sentence, p_treatment_id: treatmentId })
    .throwOnError();
}
