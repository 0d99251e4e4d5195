import type { LegacyUserId } from '../../lib/ids';
import type { Read } from '../../services/data/reads';
import { getDataClient } from '../../services/supabaseData';

/** A patient of an event who hasn't been discharged. */
export interface OpenChart {
  id: string;
  /** The complaint, else who it is. */
  title: string;
  intakeTime: string | null;
}

/** Whoever documents them: none may be left open at the end of a shift. */
export const openCharts = (eventId: string): Read<OpenChart[]> => ({
  name: ['charts', eventId, 'open'],
  load: () => getOpenCharts(eventId),
  follows: [{ table: 'charts', filter: `reference_event=eq.${eventId}` }],
});

/** In how many of them this person is on the care team. */
export const myOpenCharts = (userId: LegacyUserId, eventId: string): Read<number> => ({
  name: ['charts', eventId, 'open', userId],
  load: () => countMyOpenCharts(userId, eventId),
});

const NOT_DELETED = 'is_deleted.is.null,is_deleted.eq.false';

async function getOpenCharts(eventId: string): Promise<OpenChart[]> {
  const { data } = await getDataClient()
    .from('charts')
    .select('id, chief_complaint, patient_record, search_name, intake_time')
    .eq('reference_event', eventId)
    .is('discharge_time', null)
    .or(NOT_DELETED)
    .order('intake_time', { ascending: false })
    .throwOnError();
  return data.map((row) => ({
    id: row.id,
    title: row.chief_complaint?.trim() || patientIn(row) || 'Patient',
    intakeTime: row.intake_time,
  }));
}

interface PatientColumns {
  patient_record: string | null;
  search_name: string | null;
}

/** Imported charts hold the patient's legacy id in place of a name. */
function patientIn({ patient_record, search_name }: PatientColumns): string | undefined {
  const isLegacyId = /^\d{13}x\d+$/.test(patient_record ?? '');
  return (isLegacyId ? search_name : patient_record)?.trim();
}

async function countMyOpenCharts(userId: LegacyUserId, eventId: string): Promise<number> {
  const { count } = await getDataClient()
    .from('charts')
    .select('id', { count: 'exact', head: true })
    .contains('patient_care_team', [userId])
    .eq('reference_event', eventId)
    .eq('chart_status', 'in_progress')
    .or(NOT_DELETED)
    .throwOnError();
  return count ?? 0;
}
