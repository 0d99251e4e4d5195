import { useEffect, useEffectEvent, useRef } from 'react';

import { addIncidentNote } from '@/api/crew/incident';
import type { ActiveIncident } from '@/api/dispatch/activeIncident';
import { useActiveAssignment } from '@/contexts/crew/ActiveAssignmentProvider';
import { useAuth } from '@/contexts/session/AuthProvider';
import { showAlert } from '@/services/alert';
import { changed } from '@/services/data/reads';
import { drafts } from '@/services/drafts';

import { sendIdOf } from '@/components/dispatch/sendId';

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

/** A call may end while its crew still writes about it: nobody could open it again to send that. */
export function useUnsentNote(incident: ActiveIncident | null, send: SendNote): void {
  const last = useRef<{ incident: ActiveIncident; send: SendNote } | null>(null);
  const id = incident?.id;
  const lookBack = useEffectEvent(async (isHere: () => boolean) => {
    const ended = last.current;
    // Sent later, it is still signed as the unit that worked the call.
    last.current = incident && { incident, send };
    if (!ended || ended.incident.id === id) return;
    const draft = await drafts.read(noteDraftOf(ended.incident.id));
    const text = draft && (JSON.parse(draft) as string).trim();
    if (text && isHere()) offerToSend(text, ended.incident, ended.send);
  });
  useEffect(() => {
    let isHere = true;
    void lookBack(() => isHere);
    return () => void (isHere = false);
  }, [id]);
}

function offerToSend(text: string, call: ActiveIncident, send: SendNote, title = 'Note not sent'): void {
  const key = noteDraftOf(call.id);
  const sendId = sendIdOf(key);
  const drop = () => {
    sendId.hasArrived();
    void drafts.drop(key);
  };
  const tryAgain = () => offerToSend(text, call, send, 'Note not saved');
  showAlert(title, `#${call.incidentNum}: ${text}`, [
    { text: 'Discard', style: 'destructive', onPress: drop },
    { text: 'Save note', onPress: () => void send(call.id, text, sendId.idFor(text)).then(drop, tryAgain) },
  ]);
}
