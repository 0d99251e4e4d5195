import { useCallback } from 'react';

import type { ActiveIncident } from '@/api/dispatch/activeIncident';
import { useActiveAssignment } from '@/contexts/crew/ActiveAssignmentProvider';
import { setShowCallNumber } from '@/contexts/crew/callNumber';
import type { OosAlertInfo } from '@/contexts/crew/crewTerminal';
import { useSessionLock } from '@/contexts/session/SessionLockProvider';

import { AlertFlash, type Flash } from './AlertFlash';
import { callFlash } from './CallNumberAlert';
import { ClearedBanner } from './ClearedBanner';
import { useRaised } from './useRaised';

/** Tells a crew at once what dispatch has decided, on whatever screen it is. */
export function CrewAlerts() {
  // They wait until somebody can see them.
  return useSessionLock().isLocked ? null : <LatestAlert />;
}

/** Each takes the place of the one before. During a call the terminal raises no others, so nothing covers it. */
function LatestAlert() {
  const { setOnIncidentAssigned, setOnIncidentCleared, setOnPostAssigned, setOnOosAssigned } =
    useActiveAssignment();
  /** Null once the call is over: nobody sets out for it any more. */
  const listen = useCallback(
    (show: ((flash: Flash | null) => void) | null) => {
      setOnPostAssigned(show && ((name) => show(postFlash(name))));
      setOnOosAssigned(show && ((info) => show(outOfServiceFlash(info))));
      setShowCallNumber(show && ((incidentNum) => show(callFlash(`#${incidentNum}`))));
      setOnIncidentCleared(show && (() => show(null)));
      setOnIncidentAssigned(show && ((incident) => show(incidentFlash(incident))));
    },
    [setOnIncidentAssigned, setOnIncidentCleared, setOnPostAssigned, setOnOosAssigned],
  );
  const { raised, end } = useRaised(listen);
  if (!raised) return null;
  const { count, content: flash, replaced } = raised;
  return flash ? (
    <AlertFlash key={count} {...flash} isQuiet={isWholeOf(replaced, flash)} onEnd={end} />
  ) : (
    <ClearedBanner key={count} onEnd={end} />
  );
}

const incidentFlash = ({ callType, incidentNum, location }: ActiveIncident) =>
  callFlash(callType || 'INCIDENT', `#${incidentNum}`, location);

/** Of a call that was told by its number alone. */
const isWholeOf = (replaced: Flash | null | undefined, { lines }: Flash) =>
  replaced != null && lines.includes(replaced.title);

const postFlash = (name: string): Flash => ({
  color: '#3ECF8E',
  badge: 'POST ASSIGNED',
  title: name,
  lines: ['Report to your assigned post'],
  tag: '[Post Alert]',
});

const outOfServiceFlash = ({ reason, location }: OosAlertInfo): Flash => ({
  color: '#F5A623',
  badge: 'OUT OF SERVICE',
  title: reason.replace('OOS - ', ''),
  lines: [location || 'Contact RIDARU for updates'],
  tag: '[OOS Alert]',
});
