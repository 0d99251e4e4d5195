import type { Read } from '@/services/data/reads';
import { getDataClient } from '@/services/supabaseData';

/** What the crew should know of a drug that a patient may have taken. */
export interface RecreationalDrug {
  id: string;
  /** Charts name the drug by it. */
  name: string;
  streetNames: string[];
  /** Usually one of DRUG_CATEGORIES. */
  category: string;
  description: string | null;
  intendedUse: string | null;
  criticalInteractions: string | null;
  signsToWatch: string | null;
  onsetDuration: string | null;
  suggestedTreatments: string | null;
}

export interface DrugCategory {
  key: string;
  color: `#${string}`;
  label: string;
  /** Above the drugs of the category. */
  sectionTitle: string;
}

export const DRUG_CATEGORIES: readonly DrugCategory[] = [
  { key: 'stimulant', color: '#EF4444', label: 'Stimulant', sectionTitle: 'Stimulants' },
  { key: 'opioid', color: '#8B5CF6', label: 'Opioid', sectionTitle: 'Opioids' },
  { key: 'depressant', color: '#3B82F6', label: 'Depressant', sectionTitle: 'Depressants' },
  { key: 'psychedelic', color: '#EC4899', label: 'Psychedelic', sectionTitle: 'Psychedelics' },
  { key: 'dissociative', color: '#F59E0B', label: 'Dissociative', sectionTitle: 'Dissociatives' },
  { key: 'cannabinoid', color: '#22C55E', label: 'Cannabinoid', sectionTitle: 'Cannabinoids' },
  { key: 'inhalant', color: '#6B7280', label: 'Inhalant', sectionTitle: 'Inhalants' },
  { key: 'empathogen', color: '#F97316', label: 'Empathogen', sectionTitle: 'Empathogens' },
];

/** Kept on the phone, where the crew can look a drug up without a network. */
export const recreationalDrugs: Read<RecreationalDrug[]> = {
  name: ['recreational-drugs'],
  load: fetchRecreationalDrugs,
  isKept: true,
};

export async function fetchRecreationalDrugs(): Promise<RecreationalDrug[]> {
  const { data } = await getDataClient()
    .from('recreational_drugs')
    .select(
      `id, name, street_names, category, description, intended_use, critical_interactions, signs_to_watch,
      onset_duration, suggested_treatments`,
    )
    .eq('is_active', true)
    .order('category')
    .order('name')
    .throwOnError();
  return data.map((row) => ({
    id: row.id,
    name: row.name,
    streetNames: row.street_names ?? [],
    category: row.category ?? '',
    description: row.description,
    intendedUse: row.intended_use,
    criticalInteractions: row.critical_interactions,
    signsToWatch: row.signs_to_watch,
    onsetDuration: row.onset_duration,
    suggestedTreatments: row.suggested_treatments,
  }));
}
