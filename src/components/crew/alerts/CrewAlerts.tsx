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
  // While the app is locked, new assignments wait until somebody can see them.
  return useSessionLock().isLocked ? null : <LatestAlert />;
}

/** Shows the latest alert in place of the one before. */
function LatestAlert() {
  const { setOnIncidentAssigned, setOnIncidentCleared, setOnPostAssigned, setOnOosAssigned } =
    useActiveAssignment();
  /**
   * Passes on every alert. The end of a call is only a text, which shows as a small banner: nobody has to set out any more.
   */
  const listen = useCallback(
    (show: ((content: Flash | string) => void) | null) => {
      setOnPostAssigned(show && ((name) => show(postFlash(name))));
      setOnOosAssigned(show && ((info) => show(outOfServiceFlash(info))));
      setShowCallNumber(show && ((incidentNum) => show(callFlash(`#${incidentNum}`))));
      setOnIncidentCleared(
        show && ((closed) => show(closed ? `#${closed.incidentNum} was closed` : 'Incident Cleared')),
      );
      setOnIncidentAssigned(show && ((incident) => show(incidentFlash(incident))));
    },
    [setOnIncidentAssigned, setOnIncidentCleared, setOnPostAssigned, setOnOosAssigned],
  );
  const { raised, end } = useRaised(listen);
  if (!raised) return null;
  const { count, content, replaced } = raised;
  return typeof content === 'string' ? (
    <ClearedBanner key={count} text={content} onEnd={end} />
  ) : (
    <AlertFlash key={count} {...content} isQuiet={isWholeOf(replaced, content)} onEnd={end} />
  );
}

const incidentFlash = ({ callType, incidentNum, location }: ActiveIncident) =>
  callFlash(callType || 'INCIDENT', `#${incidentNum}`, location);

/** Whether this alert has the details of a call that was just announced by its number alone. */
const isWholeOf = (replaced: Flash | string | undefined, { lines }: Flash) =>
  typeof replaced === 'object' && lines.includes(replaced.title);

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
