import { hvivAppointment, saveHvivNotes } from '@/api/projects/appointments';

import { showAtOnce } from '../data/showAtOnce';
import { writtenTexts, type WrittenText } from '../data/writtenTexts';

export type ClinicalNotes = WrittenText;

/**
 * The notes on IV appointments, by appointment: those written since the app started, and those that an earlier run has left
 * unsent.
 */
export const clinicalNotes = writtenTexts({
  kind: 'iv-notes',
  savedAfterMs: 1_500,
  tag: '[HVIVDetail] Notes save failed:',
  async save(appointmentId, text, stored) {
    const now = await showAtOnce(
      hvivAppointment(appointmentId),
      (appointment) => appointment && { ...appointment, notes: text },
      () => saveHvivNotes(appointmentId, text, stored),
    );
    return { before: text, now: now ?? text };
  },
});

export const { discard: discardClinicalNotes } = clinicalNotes;

/** An appointment's notes as they were written on this phone. Undefined if the server's are all there is. */
export function useClinicalNotes(appointmentId: string): ClinicalNotes | undefined {
  return clinicalNotes.useAll()[appointmentId];
}

/** The appointments whose notes the server has rejected. */
export function useRefusedNotes(): string[] {
  return Object.entries(clinicalNotes.useAll()).flatMap(([id, written]) => (written?.refusal ? [id] : []));
}

/** `stored` is the text that the appointment has so far. */
export function writeClinicalNotes(appointmentId: string, text: string, stored: string): void {
  clinicalNotes.open(appointmentId, stored);
  clinicalNotes.write(appointmentId, text);
}
