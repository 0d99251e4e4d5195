import type { LegacyUserId } from '@/lib/ids';

import type { ChartIntake } from '../chart';
import type { PatientType } from '../complaints';
import { OTC_INTERVENTION_LABEL } from '../interventions';
import type { TreatmentFields } from '../treatments';

import { allergiesOf, type AskedAllergies } from './allergies';
import { calcAgeFromDob, dobGiving, isMinor } from './birthDates';
import type { IdScanResult } from './idCard';

export type PatientClass = 'guest' | 'talent' | 'staff' | 'public';

/** What the crew enters of a patient with a minor complaint. Texts are empty where nothing was entered. */
export interface FastTrackForm extends AskedAllergies {
  /** When the patient was seen, as an instant. Empty if that is now. */
  seenAt: string;
  classification: PatientClass;
  staffDepartment: string;
  managerNotified: boolean;
  /** The kind of the complaint. */
  patientType: '' | PatientType;
  chiefComplaint: string;
  /** Labels in the order of choosing. */
  interventions: string[];
  otcMedName: string;
  otcMedDose: string;
  firstName: string;
  lastName: string;
  /** A `typedAge`. */
  age: string;
  /** 1990-12-31, only from a scanned card. */
  dob: string;
  sex: string;
  notes: string;
}

export const EMPTY_FAST_TRACK: FastTrackForm = {
  seenAt: '',
  classification: 'guest',
  staffDepartment: '',
  managerNotified: false,
  patientType: '',
  chiefComplaint: '',
  interventions: [],
  otcMedName: '',
  otcMedDose: '',
  allergyStatus: '',
  allergies: '',
  firstName: '',
  lastName: '',
  age: '',
  dob: '',
  sex: '',
  notes: '',
};

/** The usual minor complaints. */
export const FAST_TRACK_COMPLAINTS: readonly { label: string; type: PatientType }[] = [
  { label: 'Blister', type: 'injured' },
  { label: 'Minor cut', type: 'injured' },
  { label: 'Abrasion / scrape', type: 'injured' },
  { label: 'Sunburn', type: 'injured' },
  { label: 'Minor burn', type: 'injured' },
  { label: 'Splinter', type: 'injured' },
  { label: 'Insect bite', type: 'injured' },
  { label: 'Headache', type: 'sick' },
  { label: 'Nausea', type: 'sick' },
  { label: 'Dehydration', type: 'sick' },
  { label: 'Cramps', type: 'sick' },
  { label: 'Dizziness', type: 'sick' },
  { label: 'Upset stomach', type: 'sick' },
];

const SHOWN_INTERVENTIONS = 8;

/**
 * The first measures of the catalogue, the medication, which the catalogue may lack, and all that were chosen. Until the
 * catalogue is loaded, only the chosen ones show.
 */
export function shownInterventions(catalogue: readonly string[] | undefined, chosen: readonly string[]) {
  const first = catalogue && [...catalogue.slice(0, SHOWN_INTERVENTIONS), OTC_INTERVENTION_LABEL];
  const shown = [...new Set([...(first ?? []), ...chosen])];
  const hidden = catalogue?.filter((label) => !shown.includes(label)) ?? [];
  return { shown, hiddenCount: hidden.length };
}

/** Removing the medication also clears its name and dose. */
export function withInterventions(interventions: string[]): Partial<FastTrackForm> {
  const hasMedicine = interventions.includes(OTC_INTERVENTION_LABEL);
  return { interventions, ...(!hasMedicine && { otcMedName: '', otcMedDose: '' }) };
}

/** What the ID card doesn't say stays as it was entered. */
export function withScannedCard(form: FastTrackForm, card: IdScanResult): Partial<FastTrackForm> {
  const age = calcAgeFromDob(card.dateOfBirth);
  return {
    firstName: card.firstName || form.firstName,
    lastName: card.lastName || form.lastName,
    sex: card.gender === 'Unknown' ? form.sex : card.gender,
    ...(card.dateOfBirth && { dob: card.dateOfBirth, age: age !== null && age >= 0 ? String(age) : '' }),
  };
}

/** The name for a patient whose name nobody knows, such as "Unknown Guest". */
export const namelessPatient = (kind: PatientClass) =>
  `Unknown ${kind.charAt(0).toUpperCase()}${kind.slice(1)}`;

export interface FastTrackCreation {
  providerId: LegacyUserId;
  eventId?: string;
  treatmentFacility?: string;
  /** The time of the intake, the treatments and the discharge. */
  now: string;
}

/** The chart of a patient who was treated and let go at once, and what was done. */
export function buildFastTrackChartPayload(
  form: FastTrackForm,
  { providerId, eventId, treatmentFacility, now }: FastTrackCreation,
): { chartData: ChartIntake; treatments: TreatmentFields[] } {
  const { classification } = form;
  const dob = dobGiving(form.dob, form.age);
  const firstName = form.firstName.trim();
  const lastName = form.lastName.trim();
  const name = `${firstName} ${lastName}`.trim() || namelessPatient(classification);
  const incidentType = form.patientType === 'injured' ? 'Injured' : 'Sick';
  const age = readAge(form.age);
  return {
    chartData: {
      chief_complaint: form.chiefComplaint,
      incident_type: incidentType,
      patient_category: incidentType,
      patient_age: age,
      patient_dob: dob || null,
      patient_sex: form.sex || 'Unknown',
      patient_record: name,
      patient_first_name: firstName || undefined,
      patient_last_name: lastName || undefined,
      search_name: name.toLowerCase(),
      arrival_method: 'Self-Ambulated',
      is_alert: true,
      decisional_capacity_bool: true,
      intake_time: now,
      intake_provider: providerId,
      patient_care_team: [providerId],
      reference_event: eventId || undefined,
      treatment_facility: treatmentFacility || undefined,
      allergies: allergiesOf(form) ?? undefined,
      is_fast_track: true,
      triage_level: 'green',
      minor: isMinor({ dob, age }),
      patient_type: classification,
      ...(classification === 'staff' && {
        staff_department: form.staffDepartment.trim() || undefined,
        manager_notified: form.managerNotified,
      }),
      treatment_notes: form.notes.trim() || undefined,
      fast_track_interventions: form.interventions.length > 0 ? form.interventions : undefined,
      discharge_time: now,
      disposition: 'Treated & Released',
    },
    treatments: form.interventions.map((label) => ({ performedAt: now, ...toTreatment(label, form) })),
  };
}

const OLDEST = 199;

function readAge(text: string): number | null {
  const age = parseInt(text, 10);
  return age >= 0 && age <= OLDEST ? age : null;
}

function toTreatment(label: string, { otcMedName, otcMedDose }: FastTrackForm) {
  if (label !== OTC_INTERVENTION_LABEL) return { treatmentType: 'other', notes: label };
  const name = otcMedName.trim();
  if (!name) return { treatmentType: 'otc', notes: label };
  return {
    treatmentType: 'otc',
    otcName: name,
    otcDose: otcMedDose.trim() || null,
    notes: `${label}: ${name}`,
  };
}
