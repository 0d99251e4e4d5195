/*
 * Shows the tent of an assignment as a card: a row that opens a sheet about the tent, a button to
 * the patient list and whatever the caller passes as children. The assignment feeds both the row
 * and the sheet, which also gets the id of the signed-in user. Whether the sheet is open is the
 * only state kept here.
 */
import { useNavigation } from '@react-navigation/native';
import { useState, type ReactNode } from 'react';

import type { FacilityAssignment } from '@/api/crew/tent';
import type { Shift } from '@/api/shifts/shift';
import { Column, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { TentInfoSheet } from '@/components/crew/tent/TentInfoSheet';
import { useAuth } from '@/contexts/session/AuthProvider';

import { BandCard } from '../cards/BandCard';

interface FacilityCardProps {
  shift: Shift;
  assignment: FacilityAssignment;
  /**
   * Stands below the patient list button, within the same padding and gaps.
   */
  children: ReactNode;
}

/** The tent where somebody works. */
export function FacilityCard({ shift, assignment, children }: FacilityCardProps) {
  const { navigate } = useNavigation();
  const { user } = useAuth();
  const [isOpen, setOpen] = useState(false);
  // Without a role its line is left out, and the spoken label drops the separator too: 'Tent A ·
  // Nurse' becomes 'Tent A'.
  const { facilityName, facilityBubbleId, role } = assignment;
  // The shift's own event comes first. An empty id falls through to the assignment's as a missing
  // one does, which ?? wouldn't do. If neither has one, the patient list button isn't drawn, since
  // that page is opened by event id.
  const eventId = shift.eventId || assignment.eventId;
  return (
    <BandCard color="success" label="Medical facility">
      <Column pad="md" gap="md">
        <Touchable
          accessibilityLabel={[facilityName, role].filter(Boolean).join(' · ')}
          accessibilityHint="Shows where it is and who works there"
          onPress={() => setOpen(true)}
        >
          <Row gap="sm">
            <Column fill>
              <Text size="title" weight="bold">
                {facilityName}
              </Text>
              {role && <Text color="textSecondary">{role}</Text>}
            </Column>
            <Icon name="chevron-forward" color="textQuiet" />
          </Row>
        </Touchable>
        {eventId && (
          <Button
            icon="list"
            label="Patient List"
            onPress={() => navigate('PatientList', { eventId, eventName: shift.eventName })}
          />
        )}
        {children}
      </Column>
      <TentInfoSheet
        visible={isOpen}
        onClose={() => setOpen(false)}
        facilityBubbleId={facilityBubbleId}
        viewerRole={role}
        viewerBubbleUserId={user?.userId ?? null}
      />
    </BandCard>
  );
}
