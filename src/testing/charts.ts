import type { TestBackend } from '../../backend/testing';

/** The chart's id, by the name of a patient of the demo firm. */
export async function chartIdOf(backend: TestBackend, patient: string): Promise<string> {
  const { data } = await backend
    .serviceClient()
    .from('charts')
    .select('id')
    .eq('patient_record', patient)
    .single()
    .throwOnError();
  return data.id;
}
