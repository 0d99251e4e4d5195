import type { LegacyUserId } from '@/lib/ids';

import type { ChartIntake } from '../chart';
import type { PatientType } from '../complaints';

import { allergiesOf, type AskedAllergies } from './allergies';
import { calcAgeFromDob, isMinor } from './birthDates';
import { namelessPatient } from './fastTrack';

/** The triage levels to choose from at intake. Blue and purple each open a protocol, which needs a chart. */
export const INTAKE_LEVELS = ['green', 'yellow', 'red'] as const;

/** What the crew enters of a new patient. Texts are empty where nothing was entered. */
export interface IntakeWizardData extends AskedAllergies {
  /** When the patient was seen, as an instant. Empty if that is now. */
  seenAt: string;
  contactPoint: '' | 'field_contact' | 'tent_arrival';
  /** How a patient came to the tent. */
  arrivalMethod: '' | 'Self-Ambulated' | 'Friend/Family' | 'Event Staff' | 'Halvoric Unit';
  /** Who of the event's staff brought them. */
  arrivalStaffDetail: string;
  linkedUnitId: string;
  linkedUnitName: string;
  linkedFacilityId: string;
  linkedFacilityName: string;
  linkedIncidentId: string;
  linkedIncidentLabel: string;
  patientType: '' | PatientType;
  /** Null: nobody has asked. */
  isAlert: boolean | null;
  /** Null: nobody has asked. */
  decisionalCapacity: boolean | null;
  chiefComplaint: string;
  firstName: string;
  lastName: string;
  /** 1990-12-31 */
  dateOfBirth: string;
  /** A `typedAge`, where the date of birth isn't known. */
  estimatedAge: string;
  gender: string;
  /** The patient can't be identified. */
  noId: boolean;
  /** How somebody who can't be identified looks. */
  unknownDescriptor: string;
  identifyingMarks: string;
  unknownPhotoUri: string;
  /** Empty: nobody has chosen one. */
  triageLevel: '' | (typeof INTAKE_LEVELS)[number];
  patientClassification: '' | 'guest' | 'talent' | 'staff' | 'public';
  staffDepartment: string;
  managerNotified: boolean;
}

export const EMPTY_INTAKE: IntakeWizardData = {
  seenAt: '',
  contactPoint: '',
  arrivalMethod: '',
  arrivalStaffDetail: '',
  linkedUnitId: '',
  linkedUnitName: '',
  linkedFacilityId: '',
  linkedFacilityName: '',
  linkedIncidentId: '',
  linkedIncidentLabel: '',
  patientType: '',
  isAlert: null,
  decisionalCapacity: null,
  chiefComplaint: '',
  firstName: '',
  lastName: '',
  dateOfBirth: '',
  estimatedAge: '',
  gender: '',
  noId: false,
  unknownDescriptor: '',
  identifyingMarks: '',
  unknownPhotoUri: '',
  triageLevel: '',
  allergyStatus: '',
  allergies: '',
  patientClassification: '',
  staffDepartment: '',
  managerNotified: false,
};

/** Fields that take only a tap, or that the app fills in. */
const QUICK_FIELDS: ReadonlySet<string> = new Set<keyof IntakeWizardData>([
  'contactPoint',
  'arrivalMethod',
  'linkedUnitId',
  'linkedUnitName',
  'linkedFacilityId',
  'linkedFacilityName',
  'linkedIncidentId',
  'linkedIncidentLabel',
]);

/** Whether the form holds entries that the user wouldn't like to make again. */
export function isWorthKeeping(data: IntakeWizardData): boolean {
  return Object.entries(data).some(
    ([field, value]) => !QUICK_FIELDS.has(field) && value !== EMPTY_INTAKE[field as keyof IntakeWizardData],
  );
}

/** The patient's age when they were seen: by the date of birth, or else as estimated. A baby's is 0. */
export function intakeAge({ seenAt, dateOfBirth, estimatedAge }: IntakeWizardData): number | null {
  if (!dateOfBirth) return estimatedAge ? Number(estimatedAge) : null;
  const age = calcAgeFromDob(dateOfBirth, seenAt ? new Date(seenAt) : new Date());
  return age !== null && age >= 0 ? age : null;
}

/** The chosen level. If none was chosen, green, or null for a patient who isn't alert. */
export const triageOf = ({ triageLevel, isAlert }: IntakeWizardData) =>
  triageLevel || (isAlert === false ? null : 'green');

/** What an unidentified patient's name is made from: "Blue hat" becomes "Blue Patient 3". */
export function descriptorOf({ unknownDescriptor, gender }: IntakeWizardData): string {
  return unknownDescriptor.trim() || gender || 'Unknown';
}

interface Creation {
  eventId: string;
  userId: LegacyUserId;
  /** The intake's time, unless the patient was seen earlier. */
  now: string;
  /** The name for a patient who can't be identified: "Blue Patient 3". */
  pseudonym?: string;
}

export function toChartIntake(data: IntakeWizardData, creation: Creation): ChartIntake {
  const { dateOfBirth, gender, noId, patientClassification } = data;
  const age = intakeAge(data);
  const name = nameOf(data, creation.pseudonym);
  const incidentType = data.patientType === 'injured' ? 'Injured' : 'Sick';
  return {
    ...arrivalOf(data, creation),
    chief_complaint: data.chiefComplaint,
    incident_type: incidentType,
    patient_category: incidentType,
    patient_age: age,
    patient_dob: dateOfBirth || null,
    patient_sex: gender || 'Unknown',
    patient_record: name.record,
    patient_first_name: name.first || undefined,
    patient_last_name: name.last || undefined,
    search_name: name.record.toLowerCase(),
    triage_level: triageOf(data),
    is_alert: data.isAlert,
    decisional_capacity_bool: data.decisionalCapacity,
    allergies: allergiesOf(data) ?? undefined,
    minor: isMinor({ age }),
    patient_type: patientClassification || undefined,
    ...(patientClassification === 'staff' && {
      staff_department: data.staffDepartment || undefined,
      manager_notified: data.managerNotified || undefined,
    }),
    ...(noId && {
      unknown_descriptor: data.unknownDescriptor.trim() || gender || undefined,
      identifying_marks: data.identifyingMarks.trim() || undefined,
      unknown_pseudonym: creation.pseudonym,
    }),
  };
}

/** If the event already has a patient of this name, the server gives the next number. */
const FIRST_UNKNOWN = 'Unknown Patient 1';

/** A chart to be filled in later, for a patient who can't wait. It only says how they arrived. */
export function toBlankIntake(data: IntakeWizardData, creation: Creation): ChartIntake {
  return {
    ...arrivalOf(data, creation),
    chief_complaint: '',
    incident_type: 'Unknown',
    patient_category: 'Unknown',
    patient_age: null,
    patient_dob: null,
    patient_sex: 'Unknown',
    patient_record: FIRST_UNKNOWN,
    search_name: FIRST_UNKNOWN.toLowerCase(),
    unknown_pseudonym: FIRST_UNKNOWN,
    triage_level: null,
    is_alert: null,
    decisional_capacity_bool: null,
  };
}

function arrivalOf(data: IntakeWizardData, { eventId, userId, now }: Creation) {
  const { contactPoint, arrivalMethod, arrivalStaffDetail } = data;
  return {
    arrival_method: contactPoint === 'field_contact' ? contactPoint : arrivalMethod,
    arrival_staff_detail: (arrivalMethod === 'Event Staff' && arrivalStaffDetail.trim()) || null,
    intake_time: data.seenAt || now,
    intake_provider: userId,
    patient_care_team: [userId],
    reference_event: eventId || undefined,
    linked_unit: data.linkedUnitId || undefined,
    treatment_facility: data.linkedFacilityId || undefined,
    linked_incident: data.linkedIncidentId || undefined,
  };
}

function nameOf(data: IntakeWizardData, pseudonym?: string) {
  if (pseudonym) {
    const [first = '', ...rest] = pseudonym.split(' ');
    return { record: pseudonym, first, last: rest.join(' ') };
  }
  if (data.noId) return { record: `Unknown ${data.gender || 'Unknown'}`, first: '', last: '' };
  const first = data.firstName.trim();
  const last = data.lastName.trim();
  const nameless = namelessPatient(data.patientClassification || 'guest');
  return { record: `${first} ${last}`.trim() || nameless, first, last };
}

/** Whether the step has the answers that the chart requires. */
export function isStepComplete(data: IntakeWizardData, step: number): boolean {
  if (step === 0) return data.contactPoint !== 'tent_arrival' || data.arrivalMethod !== '';
  if (step > 1) return true;
  const { patientType, isAlert, decisionalCapacity, chiefComplaint } = data;
  return Boolean(patientType && chiefComplaint) && isAlert !== null && decisionalCapacity !== null;
}

/** What is still unknown of the patient. The chart can be created all the same. */
export function missingItems(data: IntakeWizardData): string[] {
  const items: [isKnown: boolean, missing: string][] = [
    [data.contactPoint !== '', 'Contact point not selected'],
    [data.patientType !== '', 'Patient type not selected'],
    [data.chiefComplaint !== '', 'Chief complaint not specified'],
    [data.firstName !== '' || data.noId, 'Patient name not provided'],
    [data.gender !== '', 'Gender not specified'],
    [data.allergyStatus !== '', 'Allergy status not specified'],
  ];
  return items.filter(([isKnown]) => !isKnown).map(([, missing]) => missing);
}
