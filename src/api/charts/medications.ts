import { getDataClient } from '@/services/supabaseData';

import { BUILT_IN_MEDICATIONS } from './builtInMedications';
import { unitIn } from './rules/doses';

export interface Medication {
  name: string;
  /** Advanced life support, or over the counter. */
  type: 'als' | 'otc';
  /** In the order in which they are offered. */
  routes: string[];
  /** "2–4 mg" */
  doseRange?: string;
  doseUnit?: string;
  commonDosages?: string[];
  notes?: string;
}

const MOST_MATCHES = 8;

export const ALL_MEDICATIONS = BUILT_IN_MEDICATIONS;
let medications: readonly Medication[] = BUILT_IN_MEDICATIONS;
let isLoaded = false;

export function getMedicationList(): readonly Medication[] {
  return medications;
}

/** Takes the firm's own list in place of the built-in one, once per start. Without a network the built-in one stays. */
export async function loadMedicationsFromDB(): Promise<void> {
  if (isLoaded) return;
  const { data } = await getDataClient()
    .from('medications')
    .select('name, type, routes, dose_range, dose_unit, common_dosages, notes')
    .eq('is_active', true)
    .order('name')
    .then(
      (answer) => answer,
      () => ({ data: null }),
    );
  if (!data?.length) return;
  medications = data.map((row) => ({
    name: row.name,
    type: row.type as Medication['type'],
    routes: row.routes ?? [],
    doseRange: row.dose_range ?? undefined,
    doseUnit: row.dose_unit || unitIn(row.dose_range),
    commonDosages: row.common_dosages ?? undefined,
    notes: row.notes ?? undefined,
  }));
  isLoaded = true;
}

/** The first few medications whose name contains the text. */
export function filterMedications(text: string, types?: readonly Medication['type'][]): Medication[] {
  const wanted = text.trim().toLowerCase();
  if (!wanted) return [];
  return medications
    .filter(({ name, type }) => (types?.includes(type) ?? true) && name.toLowerCase().includes(wanted))
    .slice(0, MOST_MATCHES);
}

export function getMedicationByName(name: string, type?: Medication['type']): Medication | undefined {
  const wanted = name.toLowerCase();
  return medications.find(
    (medication) => medication.name.toLowerCase() === wanted && (!type || medication.type === type),
  );
}

/** "Typical: 2–4 mg". The firm's list may name the unit only beside the range. */
export function typicalDose({ doseRange, doseUnit }: Medication): string | null {
  if (!doseRange) return null;
  const range = doseUnit && !doseRange.includes(doseUnit) ? `${doseRange} ${doseUnit}` : doseRange;
  return `Typical: ${range}`;
}
