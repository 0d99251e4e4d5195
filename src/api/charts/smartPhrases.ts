import type { Read } from '@/services/data/reads';
import { getDataClient } from '@/services/supabaseData';

/** A shortcut for notes, the same for everybody. */
export interface SmartPhrase {
  id: string;
  /** With its dot: ".ams" */
  trigger: string;
  label: string;
  /** What stands in its place. */
  content: string;
  category: string | null;
}

/** The shared phrases, sorted by their triggers. */
export async function fetchSmartPhrases(): Promise<SmartPhrase[]> {
  const { data } = await getDataClient()
    .from('chart_smart_phrases')
    .select('id, trigger, label, content, category')
    .eq('is_shared', true)
    .order('trigger')
    .throwOnError();
  return data;
}

export const smartPhrases: Read<SmartPhrase[]> = {
  name: ['smart phrases'],
  load: fetchSmartPhrases,
  isKept: true,
};
