import { hvivAppointment, saveHvivNotes } from '@/api/projects/appointments';
import { mergeTexts } from '@/api/charts/rules/mergeTexts';
import type { AccountId } from '@/lib/ids';
import { createStore, useStore } from '@/lib/state/store';
import { explainError, messageOf } from '@/lib/text/errorText';
import { isRefused, unsentWork } from '@/services/unsentWork';

import { showAtOnce } from '../data/showAtOnce';

const SAVED_AFTER_MS = 1_500;
const TRIED_AGAIN_MS = 30_000;

/** What stays on the phone until the server has it. */
interface UnsentNotes {
  text: string;
  /** What the server held when these were begun. */
  before: string;
  /** On its way when the connection was lost. It goes first, as it may have arrived. */
  sent?: string;
}

export interface ClinicalNotes extends UnsentNotes {
  status: 'waiting' | 'saving' | 'saved' | 'failed';
  /** Why the server doesn't take them. */
  refusal?: string;
}

/** By their appointments: what was written since the app began, and what an earlier time left unsent. */
const written = createStore<Record<string, ClinicalNotes | undefined>>({});
const timers = new Map<string, ReturnType<typeof setTimeout>>();
const sending = new Set<string>();
let phone: ReturnType<typeof unsentWork<UnsentNotes>> | null = null;

/** Undefined while nobody has written here. */
export function useClinicalNotes(appointmentId: string): ClinicalNotes | undefined {
  return useStore(written)[appointmentId];
}

/** The appointments whose notes the server doesn't take. */
export function useRefusedNotes(): string[] {
  return Object.entries(useStore(written)).flatMap(([id, notes]) => (notes?.refusal ? [id] : []));
}

export function discardClinicalNotes(appointmentId: string): void {
  clearTimeout(timers.get(appointmentId));
  written.change({ [appointmentId]: undefined });
  phone?.drop(appointmentId);
}

/** `stored` is what the appointment says. */
export function writeClinicalNotes(appointmentId: string, text: string, stored: string): void {
  const unsent = unsentOf(appointmentId);
  change(appointmentId, { before: stored, ...unsent, text, status: 'waiting', refusal: undefined });
  sendLater(appointmentId, SAVED_AFTER_MS);
}

/** Begins with what this writer has left unsent on this phone. Call what it returns once they are gone. */
export function followClinicalNotes(writer: AccountId): () => void {
  const own = (phone = unsentWork<UnsentNotes>(writer, 'iv-notes'));
  void own.readAll().then((unsent) => {
    if (phone !== own) return;
    for (const [id, notes] of unsent) {
      if (!written.current()[id]) written.change({ [id]: { ...notes, status: 'waiting' } });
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
  for (const id of Object.keys(written.current())) if (unsentOf(id)) void send(id);
}

function unsentOf(id: string): ClinicalNotes | undefined {
  const notes = written.current()[id];
  return notes?.status === 'saved' ? undefined : notes;
}

function change(id: string, notes: ClinicalNotes): void {
  written.change({ [id]: notes });
  const { text, before, sent } = notes;
  if (notes.status === 'saved') phone?.drop(id);
  else phone?.keep(id, { text, before, sent });
}

/** One save after the other, so that an older text never lands on a newer one. */
async function send(id: string): Promise<void> {
  clearTimeout(timers.get(id));
  if (sending.has(id)) return;
  sending.add(id);
  const by = phone;
  try {
    for (let notes = unsentOf(id); notes; notes = unsentOf(id)) {
      const { before, sent = notes.text } = notes;
      change(id, { ...notes, sent, status: 'saving' });
      const stored = await showAtOnce(
        hvivAppointment(id),
        (appointment) => appointment && { ...appointment, notes: sent },
        () => saveHvivNotes(id, sent, before),
      );
      const typed = unsentOf(id);
      if (phone !== by || !typed) return void (await forgetArrived(id, sent, by));
      if (typed.text === sent) change(id, { text: '', before: '', status: 'saved' });
      else {
        const { text } = mergeTexts(sent, typed.text, stored ?? sent);
        change(id, { text, before: stored ?? sent, status: 'waiting' });
      }
    }
  } catch (error) {
    console.warn('[HVIVDetail] Notes save failed:', messageOf(error));
    const notes = unsentOf(id);
    if (phone !== by || !notes) return;
    if (isRefused(error)) {
      const refusal = explainError(error, 'The server does not take these notes.');
      change(id, { ...notes, sent: undefined, status: 'failed', refusal });
    } else {
      change(id, { ...notes, status: 'failed' });
      sendLater(id, TRIED_AGAIN_MS);
    }
  } finally {
    sending.delete(id);
  }
}

/** Whoever was signed out while these were on their way leaves none of them on the phone. */
async function forgetArrived(id: string, sent: string, by: typeof phone): Promise<void> {
  const kept = new Map(await by?.readAll()).get(id);
  if (kept?.text === sent) by?.drop(id);
}

function sendLater(id: string, ms: number): void {
  clearTimeout(timers.get(id));
  timers.set(
    id,
    setTimeout(() => void send(id), ms),
  );
}
