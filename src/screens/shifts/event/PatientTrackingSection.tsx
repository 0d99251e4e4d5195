import { useNavigation } from '@react-navigation/native';

import type { EventPageState } from '@/api/shifts/eventPage';
import type { Shift } from '@/api/shifts/shift';
import type { UserProfile } from '@/api/userProfile';
import { RowGroup } from '@/components/lists/RowGroup';
import { Section } from '@/components/basics/SectionTitle';
import { useAuth } from '@/contexts/session/AuthProvider';
import { colors } from '@/theme/tokens';

import { ActionRow } from './ActionRow';
import { LockedSectionCard } from './LockedSectionCard';

const MIN_LEVEL = 2;

interface PatientTrackingSectionProps extends Pick<EventPageState, 'unlocked' | 'locked'> {
  shift: Pick<Shift, 'eventId' | 'eventName'>;
}

export function PatientTrackingSection({ shift, unlocked, locked }: PatientTrackingSectionProps) {
  const { userProfile } = useAuth();
  if (unlocked.includes('PatientTracking')) return mayChart(userProfile) && <PatientRows {...shift} />;
  if (!locked.includes('PatientTracking')) return null;
  return <LockedSectionCard icon="people" label="Patient Tracking" />;
}

function PatientRows({ eventId = '', eventName = '' }: Partial<Pick<Shift, 'eventId' | 'eventName'>>) {
  const { navigate } = useNavigation();
  return (
    <Section title="Patient Tracking">
      <RowGroup>
        <ActionRow
          icon="person-add"
          iconColor="success"
          label="Add Patient"
          onPress={() => navigate('ChartIntakeMode', { eventId, eventName })}
        />
        <ActionRow
          icon="list"
          iconColor={colors.hvRed}
          label="Patient Charts"
          onPress={() => eventId && navigate('PatientList', { eventId, eventName })}
        />
      </RowGroup>
    </Section>
  );
}

export function mayChart(profile: UserProfile | null): boolean {
  return profile !== null && profile.charting && profile.levelNumber >= MIN_LEVEL;
}
