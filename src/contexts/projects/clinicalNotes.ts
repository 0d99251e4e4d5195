import { hvivAppointment, saveHvivNotes } from '@/api/projects/appointments';

import { showAtOnce } from '../data/showAtOnce';
import { writtenTexts, type WrittenText } from '../data/writtenTexts';

export type ClinicalNotes = WrittenText;

/** By their appointments: what was written since the app began, and what an earlier time left unsent. */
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

/** Undefined while nobody has written here. */
export function useClinicalNotes(appointmentId: string): ClinicalNotes | undefined {
  return clinicalNotes.useAll()[appointmentId];
}

/** The appointments whose notes the server doesn't take. */
export function useRefusedNotes(): string[] {
  return Object.entries(clinicalNotes.useAll()).flatMap(([id, written]) => (written?.refusal ? [id] : []));
}

/** `stored` is what the appointment says. */
export function writeClinicalNotes(appointmentId: string, text: string, stored: string): void {
  clinicalNotes.open(appointmentId, stored);
  clinicalNotes.write(appointmentId, text);
}
