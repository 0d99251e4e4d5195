/*
 * Offers a button that opens the screen for receiving a unit's patient, and shows nothing unless
 * the user is assigned to a facility and not to a unit, may chart, and the event uses CAD.
 */
import { useNavigation } from '@react-navigation/native';

import { Button } from '@/components/basics/Button';
import { useActiveAssignment } from '@/contexts/crew/ActiveAssignmentProvider';
import { useEventUseCad } from '@/contexts/crew/useFlagdownContext';
import { useAuth } from '@/contexts/session/AuthProvider';

/** Whoever works in a tent takes over the patients that units bring. */
export function ReceivePatient() {
  const { navigate } = useNavigation();
  const { userProfile } = useAuth();
  const { unitId, facilityAssignment } = useActiveAssignment();
  const eventId = facilityAssignment?.eventId || null;
  const isDispatched = useEventUseCad(eventId);
  // A unit rules the button out even if a facility is assigned too. The check stands after the
  // hooks because React needs them in the same order on each render.
  if (unitId || !facilityAssignment || !eventId || !isDispatched || !userProfile?.charting) return null;
  const { facilityName } = facilityAssignment;
  return (
    <Button
      icon="qr-code"
      label="Receive"
      accessibilityLabel="Receive a patient from a unit"
      onPress={() => navigate('ReceiveFromUnit', { eventId, facilityName: facilityName || undefined })}
    />
  );
}
