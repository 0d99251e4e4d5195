import type { Read } from '@/services/data/reads';
import { getDataClient } from '@/services/supabaseData';

import { cardsOf } from './eventCharts';

/** A patient who went to a hospital. */
export interface HospitalTransport {
  id: string;
  patientName: string;
  patientAge: number | null;
  patientSex: string | null;
  /** Also null if the user may not read the chart. */
  dateOfBirth: string | null;
  chiefComplaint: string | null;
  cadIncidentNum: number | null;
  transportLevel: string | null;
  offsiteTransportAgency: string | null;
  transportUnitId: string | null;
  offsiteTransportDestination: string | null;
  destinationHospital: string | null;
  dispositionAt: string | null;
  dischargeTime: string | null;
  isOnTeam: boolean;
}

/** The last to leave comes first. */
export const hospitalTransports = (eventId: string): Read<HospitalTransport[]> => ({
  name: ['charts', eventId, 'transports'],
  load: () => fetchHospitalTransportsForEvent(eventId),
  follows: cardsOf(eventId),
  // A change of the hospital isn't reported, since patients' cards don't name it.
  isToldInPart: true,
  isKept: true,
});

export async function fetchHospitalTransportsForEvent(eventId: string): Promise<HospitalTransport[]> {
  const { data } = await getDataClient()
    .rpc('get_hospital_transports', { p_event_id: eventId })
    .throwOnError();
  return data.map((row) => ({
    id: row.id,
    patientName: row.patient_name ?? '',
    patientAge: row.patient_age,
    patientSex: row.patient_sex,
    dateOfBirth: row.patient_dob,
    chiefComplaint: row.chief_complaint,
    cadIncidentNum: row.incident_num,
    transportLevel: row.transport_level,
    offsiteTransportAgency: row.agency,
    transportUnitId: row.unit,
    offsiteTransportDestination: row.destination,
    destinationHospital: row.hospital,
    dispositionAt: row.disposition_at,
    dischargeTime: row.discharge_time,
    isOnTeam: row.on_care_team,
  }));
}
