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
  const { raised, end } = useRaised(setOnIncidentAssigned);
  const cleared = useRaised<void>(setOnIncidentCleared);
  return (
    <>
      {cleared.raised && <ClearedBanner key={cleared.raised.count} onEnd={cleared.end} />}
      {raised && (
        <AlertFlash
          key={`flash ${raised.count}`}
          {...INCIDENT_LOOK}
          title={raised.content.callType || 'INCIDENT'}
          lines={[`#${raised.content.incidentNum}`, raised.content.location]}
          tag="[MDT Alert]"
          onEnd={end}
        />
      )}
    </>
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
