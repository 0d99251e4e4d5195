import { useCallback } from 'react';

import type { ActiveIncident } from '@/api/dispatch/activeIncident';
import { useActiveAssignment } from '@/contexts/crew/ActiveAssignmentProvider';
import { useSessionLock } from '@/contexts/session/SessionLockProvider';

import { AlertFlash } from './AlertFlash';
import { CallNumberAlert, INCIDENT_LOOK } from './CallNumberAlert';
import { ClearedBanner } from './ClearedBanner';
import { useRaised } from './useRaised';

/** Tells a crew at once what dispatch has decided, on whatever screen it is. */
export function CrewAlerts() {
  // They wait until somebody can see them.
  if (useSessionLock().isLocked) return null;
  return (
    <>
      <IncidentAlertOverlay />
      <PostAlertOverlay />
      <OosAlertOverlay />
      <CallNumberAlert />
    </>
  );
}

function IncidentAlertOverlay() {
  const { setOnIncidentAssigned, setOnIncidentCleared } = useActiveAssignment();
  /** Null once the call is over: nobody sets out for it any more. */
  const listen = useCallback(
    (show: ((incident: ActiveIncident | null) => void) | null) => {
      setOnIncidentAssigned(show);
      setOnIncidentCleared(show && (() => show(null)));
    },
    [setOnIncidentAssigned, setOnIncidentCleared],
  );
  const { raised, end } = useRaised(listen);
  if (!raised) return null;
  const { count, content: incident } = raised;
  if (!incident) return <ClearedBanner key={count} onEnd={end} />;
  return (
    <AlertFlash
      key={count}
      {...INCIDENT_LOOK}
      title={incident.callType || 'INCIDENT'}
      lines={[`#${incident.incidentNum}`, incident.location]}
      tag="[MDT Alert]"
      onEnd={end}
    />
  );
}

function PostAlertOverlay() {
  const { raised, end } = useRaised(useActiveAssignment().setOnPostAssigned);
  return (
    raised && (
      <AlertFlash
        key={raised.count}
        color="#3ECF8E"
        badge="POST ASSIGNED"
        title={raised.content}
        lines={['Report to your assigned post']}
        tag="[Post Alert]"
        onEnd={end}
      />
    )
  );
}

function OosAlertOverlay() {
  const { raised, end } = useRaised(useActiveAssignment().setOnOosAssigned);
  return (
    raised && (
      <AlertFlash
        key={raised.count}
        color="#F5A623"
        badge="OUT OF SERVICE"
        title={raised.content.reason.replace('OOS - ', '')}
        lines={[raised.content.location || 'Contact RIDARU for updates']}
        tag="[OOS Alert]"
        onEnd={end}
      />
    )
  );
}
