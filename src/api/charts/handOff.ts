import { sendAgainIfLost } from '@/services/unsent/lostAnswer';
import { getDataClient } from '@/services/supabaseData';

interface HandedPatient {
  /** The chart's id, or its legacy id. */
  chartRef?: string | null;
  /** The medical record number, for a patient without a chart reference. */
  mrn?: string | null;
  /** If it is missing or empty, the chart names the call. */
  incidentId?: string | null;
  /** Where the patient is now. */
  facilityName?: string | null;
  /** By the server's clock, for a hand-over that is reported late. */
  takenAt?: string;
}

/** Where the call says that its patient went; null when it doesn't say. */
export async function fetchDestination(incidentId: string): Promise<string | null> {
  const { data } = await getDataClient()
    .from('cad_incidents')
    .select('destination_facility')
    .eq('id', incidentId)
    .maybeSingle()
    .throwOnError();
  return data?.destination_facility || null;
}

/**
 * Takes a patient over from a unit: joins the care team and marks the call. Returns the chart's id. If there is no such
 * patient, or the user may not follow them, returns null and changes nothing.
 */
export async function receivePatient(patient: HandedPatient): Promise<string | null> {
  const { data } = await sendAgainIfLost(() =>
    getDataClient()
      .rpc('receive_patient', {
        p_chart_ref: patient.chartRef ?? '',
        p_mrn: patient.mrn ?? '',
        p_incident_id: patient.incidentId ?? undefined,
        p_facility_name: patient.facilityName ?? undefined,
        p_taken_at: patient.takenAt,
      })
      .throwOnError(),
  );
  return data;
}
