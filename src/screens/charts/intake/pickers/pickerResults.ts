import type { PatientType } from '@/api/charts/complaints';
import type { FieldResult } from '@/components/editors/editorHandBack';
import { createResultSlot } from '@/lib/state/resultSlot';

/** What the complaint picker leaves for the screen that opened it: `usePickerResult(pickedComplaint, apply)`. */

export interface PendingComplaint {
  complaint: string;
  /** The user may have changed it in the picker. */
  patientType: PatientType;
}

export const pickedComplaint = createResultSlot<PendingComplaint>();

export interface PendingUnit {
  unitId: string;
  unitName: string;
}

export const pickedUnit = createResultSlot<PendingUnit>();

export interface PendingIncident {
  incidentId: string;
  incidentLabel: string;
}

export const pickedIncident = createResultSlot<PendingIncident>();

/** A date such as 1990-12-31, or an empty text when it was cleared: `useEditedField('dob', setDob, pickedDob)`. */
export const pickedDob = createResultSlot<FieldResult>();
