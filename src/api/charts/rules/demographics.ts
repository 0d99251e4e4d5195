import type { ChartPatch, NativeChart } from '../chart';

import { calcAgeFromDob, dobGiving, isMinor, normaliseDob, typedAge } from './birthDates';

/** Stands for a patient's name if the chart has no other. */
export const NAMELESS = 'Unknown patient';

/** Whether a name only stands in for an unknown one, such as "Unknown Guest" or "Male Patient 1". */
export const isNameless = (name: string) => /^unknown\b|\bpatient \d+$/i.test(name);

/** Who the patient is, as a form holds it: texts, empty where nothing is known. */
export interface Demographics {
  firstName: string;
  lastName: string;
  age: string;
  /** As "2009-03-05". */
  dob: string;
  sex: string;
  chiefComplaint: string;
  allergies: string;
  patientType: string;
}

export function demographicsOf(chart: NativeChart): Demographics {
  const { patientFirstName, patientLastName, patientRecord, unknownPseudonym } = chart;
  const hasNames = patientRecord !== unknownPseudonym && Boolean(patientFirstName || patientLastName);
  const known = (name: string | null) => (name && !isNameless(name) ? name : '');
  return {
    ...(hasNames
      ? { firstName: known(patientFirstName), lastName: known(patientLastName) }
      : splitDisplayName(known(patientRecord))),
    age: chart.patientAge === null ? '' : String(chart.patientAge),
    dob: normaliseDob(chart.patientDob),
    sex: chart.patientSex ?? '',
    chiefComplaint: chart.chiefComplaint ?? '',
    allergies: chart.allergies ?? '',
    patientType: chart.patientType ?? '',
  };
}

/** The first word is the first name, and the rest is the last name. */
export function splitDisplayName(text: string): Pick<Demographics, 'firstName' | 'lastName'> {
  const [firstName = '', ...rest] = text.trim().split(' ');
  return { firstName, lastName: rest.join(' ').trim() };
}

/** A new date of birth also sets the age. */
export function withDob(dob: string): Partial<Demographics> {
  const age = calcAgeFromDob(dob);
  return { dob, ...(age !== null && { age: age < 0 ? '' : String(age) }) };
}

/** A new age clears a date of birth that contradicts it. If the age is emptied, the date of birth sets it again. */
export function withAge(typed: string, dob = ''): Partial<Demographics> {
  const age = typedAge(typed);
  return age ? { age: String(Number(age)), dob: dobGiving(dob, age) } : { age: '', ...withDob(dob) };
}

export const isMinorPatient = ({ dob, age }: Pick<Demographics, 'dob' | 'age'>): boolean =>
  isMinor({ dob, age: age ? Number(age) : null });

const IDENTITY = ['firstName', 'lastName', 'age', 'dob', 'sex'] as const;

/**
 * The columns that were changed. Names, age, date of birth and sex are written together: an imported chart reads them from
 * an old patient record, until it has a name of its own.
 */
export function demographicsPatch(
  changes: Partial<Demographics>,
  before: Demographics,
  displayName: string,
): ChartPatch {
  const { chiefComplaint, allergies, patientType } = changes;
  return {
    ...(IDENTITY.some((name) => name in changes) && identityOf({ ...before, ...changes }, displayName)),
    ...(chiefComplaint !== undefined && { chief_complaint: chiefComplaint }),
    ...(allergies !== undefined && { allergies: allergies || null }),
    ...(patientType !== undefined && { patient_type: patientType || null }),
  };
}

function identityOf({ firstName, lastName, age, dob, sex }: Demographics, displayName: string): ChartPatch {
  const nameless = isNameless(displayName) ? displayName : NAMELESS;
  const name = `${firstName.trim()} ${lastName.trim()}`.trim() || nameless;
  return {
    patient_record: name,
    patient_first_name: firstName.trim() || null,
    patient_last_name: lastName.trim() || null,
    search_name: name.toLowerCase(),
    patient_age: age || withDob(dob).age || null,
    patient_dob: dob || null,
    minor: isMinorPatient({ dob, age }),
    patient_sex: sex,
  };
}
