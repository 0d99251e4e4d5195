import { updateHvivAppointment } from '@/api/projects/appointments';
import type { AccountId } from '@/lib/ids';
import { createStore, useStore } from '@/lib/state/store';
import { explainError, messageOf } from '@/lib/text/errorText';
import { isRefused, unsentWork } from '@/services/unsentWork';

const SAVED_AFTER_MS = 1_500;
const TRIED_AGAIN_MS = 30_000;

export interface ClinicalNotes {
  text: string;
  status: 'waiting' | 'saving' | 'saved' | 'failed';
  /** Why the server doesn't take them. */
  refusal?: string;
}

/** By their appointments: what was written since the app began, and what an earlier time left unsent. */
const written = createStore<Record<string, ClinicalNotes | undefined>>({});
const timers = new Map<string, ReturnType<typeof setTimeout>>();
const sending = new Set<string>();
let phone: ReturnType<typeof unsentWork<string>> | null = null;

/** Undefined while nobody has written here. */
export function useClinicalNotes(appointmentId: string): ClinicalNotes | undefined {
  return useStore(written)[appointmentId];
}

/** The appointments whose notes the server doesn't take, as when somebody else has them now. */
export function useRefusedNotes(): string[] {
  return Object.entries(useStore(written)).flatMap(([id, notes]) => (notes?.refusal ? [id] : []));
}

export function discardClinicalNotes(appointmentId: string): void {
  clearTimeout(timers.get(appointmentId));
  written.change({ [appointmentId]: undefined });
  phone?.drop(appointmentId);
}

export function writeClinicalNotes(appointmentId: string, text: string): void {
  written.change({ [appointmentId]: { text, status: 'waiting' } });
  phone?.keep(appointmentId, text);
  sendLater(appointmentId, SAVED_AFTER_MS);
}

/** Begins with what this writer has left unsent on this phone. Call what it returns once they are gone. */
export function followClinicalNotes(writer: AccountId): () => void {
  const own = (phone = unsentWork<string>(writer, 'iv-notes'));
  void own.readAll().then((unsent) => {
    if (phone !== own) return;
    for (const [id, text] of unsent) {
      if (!written.current()[id]) written.change({ [id]: { text, status: 'waiting' } });
    }
    sendClinicalNotes();
  });
  return () => {
    phone = null;
    timers.forEach(clearTimeout);
    timers.clear();
    written.change(Object.fromEntries(Object.keys(written.current()).map((id) => [id, undefined])));
  };
}

export function sendClinicalNotes(): void {
  for (const [id, notes] of Object.entries(written.current())) {
    if (notes && notes.status !== 'saved') void send(id);
  }
}

/** One save after the other, so that an older text never lands on a newer one. */
async function send(id: string): Promise<void> {
  clearTimeout(timers.get(id));
  if (sending.has(id)) return;
  sending.add(id);
  const by = phone;
  try {
    for (
      let notes = written.current()[id];
      notes && notes.status !== 'saved';
      notes = written.current()[id]
    ) {
      const { text } = notes;
      written.change({ [id]: { text, status: 'saving' } });
      await updateHvivAppointment(id, { notes: text });
      if (phone !== by) return;
      if (written.current()[id]?.text !== text) continue;
      written.change({ [id]: { text, status: 'saved' } });
      by?.drop(id);
    }
  } catch (error) {
    console.warn('[HVIVDetail] Notes save failed:', messageOf(error));
    const notes = written.current()[id];
    if (phone !== by || !notes) return;
    const refusal = isRefused(error)
      ? explainError(error, 'The server does not take these notes.')
      : undefined;
    written.change({ [id]: { text: notes.text, status: 'failed', refusal } });
    if (!refusal) sendLater(id, TRIED_AGAIN_MS);
  } finally {
    sending.delete(id);
  }
}

function sendLater(id: string, ms: number): void {
  clearTimeout(timers.get(id));
  timers.set(
    id,
    setTimeout(() => void send(id), ms),
  );
}
