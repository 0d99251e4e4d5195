import { isLegacyId } from '@/lib/ids';
import { getDataClient } from '@/services/supabaseData';

import type { ChartRow, NativeChart } from './chart';
import { NAMELESS } from './rules/demographics';

/** Whether a chart, as it is stored, holds a patient's id in place of their name. */
export const namesById = ({ patientRecord }: NativeChart) => isLegacyId(patientRecord);

/** Fills in what imported charts lack: their patients' data and the time of the intake. Changes the given charts. */
export async function fillLegacyPatients(
  charts: NativeChart[],
  rows: Pick<ChartRow, 'search_name' | 'raw_bubble_data'>[],
): Promise<void> {
  const patients = await findPatients([
    ...new Set(charts.filter(namesById).map(({ patientRecord }) => patientRecord)),
  ]);
  charts.forEach((chart, index) => {
    const row = rows[index]!;
    if (namesById(chart)) {
      const patient = patients.get(chart.patientRecord);
      const parts = [patient?.first_name, patient?.last_name].filter(Boolean).join(' ').trim();
      chart.patientRecord = patient?.first_last?.trim() || parts || row.search_name?.trim() || NAMELESS;
      chart.patientFirstName ||= patient?.first_name ?? null;
      chart.patientLastName ||= patient?.last_name ?? null;
      chart.patientSex ||= patient?.gender ?? '';
      chart.patientDob ||= patient?.dob ?? null;
      chart.patientAge ??= patient?.age ?? null;
    }
    chart.intakeTime ||= intakeTimeIn(row.raw_bubble_data);
  });
}

async function findPatients(ids: string[]) {
  if (ids.length === 0) return new Map<string, never>();
  const { data } = await getDataClient()
    .from('patients')
    .select('bubble_id, first_last, first_name, last_name, age, gender, dob')
    .in('bubble_id', ids)
    .throwOnError();
  return new Map(data.map((patient) => [patient.bubble_id, patient]));
}

function intakeTimeIn(record: unknown): string | null {
  const time = (record as { intake_time?: unknown } | null)?.intake_time;
  return typeof time === 'string' ? time : null;
}
