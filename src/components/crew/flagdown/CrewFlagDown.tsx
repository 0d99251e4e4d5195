/*
 * Connects the flag-down sheet to the active assignment: it builds the context from the unit or
 * the tent, opens the sheet with a button, and refreshes the assignment after a report.
 */
import { useState } from 'react';

import { Button } from '@/components/basics/Button';
import { useActiveAssignment } from '@/contexts/crew/ActiveAssignmentProvider';
import { useFlagdownContext } from '@/contexts/crew/useFlagdownContext';
import { useAuth } from '@/contexts/session/AuthProvider';

import { FlagdownSheet } from './FlagdownSheet';

/** Lets the crew report a patient. Its sheet stays open when dispatch sends them elsewhere: the patient is still there. */
export function CrewFlagDown({ isOffered }: { isOffered: boolean }) {
  const { user } = useAuth();
  const { unitBubbleId, unitIdSearchable, eventId, facilityAssignment, refresh } = useActiveAssignment();
  const [isOpen, setOpen] = useState(false);
  const context = useFlagdownContext(unitBubbleId, unitIdSearchable, eventId, facilityAssignment);
  // `isOffered` removes the button but doesn't touch `isOpen`. The initials are the first two
  // letters of the first name, so "Maya" gives "MA"; without a user or a first name they are "FD".
  return (
    <>
      {isOffered && <Button label="Flag Down" icon="flag" kind="caution" onPress={() => setOpen(true)} />}
      <FlagdownSheet
        visible={isOpen}
        onClose={() => setOpen(false)}
        onSuccess={() => void refresh()}
        context={context}
        userId={user?.userId ?? ''}
        userInitials={user?.firstName.slice(0, 2).toUpperCase() || 'FD'}
      />
    </>
  );
}
