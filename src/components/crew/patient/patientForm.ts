import type { FieldChartInput } from '@/api/crew/fieldChart';
import {
  calcAgeFromDob,
  dobBesideTyped,
  dobGiving,
  formatDobUS,
  typedAge,
} from '@/api/charts/rules/birthDates';
import { maskTypedDate, readTypedDob } from '@/api/charts/rules/dateEntry';
import type { IdScanResult } from '@/api/charts/rules/idCard';

/** What a crew enters of the patient of its call. Texts are empty where nothing was entered. */
export interface CreatePatientForm {
  patientType: '' | 'injured' | 'sick';
  /** Null if nobody has checked yet. */
  isAlert: boolean | null;
  decisionalCapacity: boolean | null;
  chiefComplaint: string;
  firstName: string;
  lastName: string;
  /** The date as it is typed, such as 12/31/1990. */
  dateOfBirth: string;
  gender: string;
  /** A `typedAge`. */
  age: string;
}

export const EMPTY_PATIENT: CreatePatientForm = {
  patientType: '',
  isAlert: null,
  decisionalCapacity: null,
  chiefComplaint: '',
  firstName: '',
  lastName: '',
  dateOfBirth: '',
  gender: '',
  age: '',
};

export const GENDERS = ['Male', 'Female', 'Non-binary', 'Unknown'] as const;

/** A complete date of birth also fills in the age. */
export function withTypedDob(typed: string): Partial<CreatePatientForm> {
  const age = calcAgeFromDob(readTypedDob(typed));
  return { dateOfBirth: maskTypedDate(typed), ...(age !== null && age >= 0 && { age: String(age) }) };
}

export function withTypedAge(form: CreatePatientForm, typed: string): Partial<CreatePatientForm> {
  const age = typedAge(typed);
  const isKept = dobBesideTyped(readTypedDob(form.dateOfBirth) ?? '', age) !== '';
  return { age, dateOfBirth: isKept ? form.dateOfBirth : '' };
}

/** What the card doesn't say stays as it was entered. */
export function withCard(form: CreatePatientForm, card: IdScanResult): Partial<CreatePatientForm> {
  return {
    firstName: card.firstName || form.firstName,
    lastName: card.lastName || form.lastName,
    gender: card.gender === 'Unknown' ? form.gender : card.gender,
    ...(card.dateOfBirth && withTypedDob(formatDobUS(card.dateOfBirth))),
  };
}

/** Whether the date of birth is incomplete, or can't be right. */
export const isDobWrong = ({ dateOfBirth }: CreatePatientForm) =>
  dateOfBirth !== '' && !readTypedDob(dateOfBirth);

const TYPES = { injured: 'Injured', sick: 'Sick' } as const;

export function toFieldPatient(
  form: CreatePatientForm,
): Omit<FieldChartInput, 'eventId' | 'incidentId' | 'unitIdSearchable' | 'userId'> {
  return {
    chiefComplaint: form.chiefComplaint.trim(),
    patientFirstName: form.firstName,
    patientLastName: form.lastName,
    patientAge: form.age.replace('.', ''),
    patientDob: dobGiving(readTypedDob(form.dateOfBirth) ?? '', form.age) || null,
    patientSex: form.gender,
    patientType: form.patientType ? TYPES[form.patientType] : undefined,
    isAlert: form.isAlert,
    decisionalCapacity: form.decisionalCapacity,
  };
}
