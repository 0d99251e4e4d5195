import { useEffect, useEffectEvent, useRef } from 'react';

import { addIncidentNote } from '@/api/crew/incident';
import type { ActiveIncident } from '@/api/dispatch/activeIncident';
import { useActiveAssignment } from '@/contexts/crew/ActiveAssignmentProvider';
import { useAuth } from '@/contexts/session/AuthProvider';
import { showAlert } from '@/services/alert';
import { changed } from '@/services/data/reads';
import { drafts } from '@/services/unsent/drafts';
import { newRecordIds } from '@/services/unsent/newRecordIds';
import { randomUuid } from '@/lib/randomUuid';

type SendNote = (incidentId: string, text: string, noteId: string) => Promise<void>;

export const noteDraftOf = (incidentId: string) => `incident-note:${incidentId}`;

export function useSendNote(): SendNote {
  const { user } = useAuth();
  const { unitIdSearchable } = useActiveAssignment();
  return async (incidentId, text, id) => {
    const actorInitials = user?.firstName.slice(0, 2).toUpperCase() || '??';
    await addIncidentNote({ id, incidentId, text, unitIdSearchable: unitIdSearchable ?? '', actorInitials });
    changed('incident-log', incidentId);
  };
}

/** Calls `show` when the phone keeps a note about this call that wasn't sent: nobody would look for it. */
export function useKeptNote(incidentId: string, show: () => void): void {
  const showIt = useEffectEvent(show);
  useEffect(() => {
    let isHere = true;
    void drafts.read(noteDraftOf(incidentId)).then((draft) => draft && isHere && showIt());
    return () => void (isHere = false);
  }, [incidentId]);
}

/** Offers to send a note that a crew was still writing when its call ended. They can't open the call again to send it. */
export function useUnsentNote(incident: ActiveIncident | null, send: SendNote): void {
  const last = useRef<{ incident: ActiveIncident; send: SendNote } | null>(null);
  const id = incident?.id;
  const lookBack = useEffectEvent(async (isHere: () => boolean) => {
    const ended = last.current;
    // A note that is sent later is still signed as the unit that worked the call.
    last.current = incident && { incident, send };
    if (!ended || ended.incident.id === id) return;
    const draft = await drafts.read(noteDraftOf(ended.incident.id));
    if (draft && isHere()) offerToSend(draft, ended.incident, ended.send);
  });
  useEffect(() => {
    let isHere = true;
    void lookBack(() => isHere);
    return () => void (isHere = false);
  }, [id]);
}

/**
 * Offers to send the draft that the `NoteBar` has left, under the id that the note had there. `triedAs` is the id of an
 * earlier try here.
 */
function offerToSend(draft: string, call: ActiveIncident, send: SendNote, triedAs?: string): void {
  const key = noteDraftOf(call.id);
  const text = (JSON.parse(draft) as string).trim();
  if (!text) return;
  function drop() {
    void newRecordIds.hasArrived(key);
    void drafts.drop(key);
  }
  async function save() {
    let id = triedAs;
    try {
      id ??= (await newRecordIds.take(key, draft, randomUuid)) ?? undefined;
      if (id) await send(call.id, text, id);
      if (id) return drop();
    } catch {
      // The note is offered again below.
    }
    offerToSend(draft, call, send, id);
  }
  showAlert(triedAs ? 'Note not saved' : 'Note not sent', `#${call.incidentNum}: ${text}`, [
    { text: 'Discard', style: 'destructive', onPress: drop },
    { text: 'Save note', onPress: () => void save() },
  ]);
}
