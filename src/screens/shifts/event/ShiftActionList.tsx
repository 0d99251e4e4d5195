import { useNavigation } from '@react-navigation/native';

import { mayAdministerEvents } from '@/api/scheduling/rights';
import type { Shift } from '@/api/shifts/shift';
import { RowGroup } from '@/components/lists/RowGroup';
import { useAuth } from '@/contexts/session/AuthProvider';
import { colors } from '@/theme/tokens';

import { ActionRow } from './ActionRow';

/** Leads to the event's administration, for users who may open it. */
export function ShiftActionList({ shift }: { shift: Pick<Shift, 'eventId' | 'eventName'> }) {
  const { navigate } = useNavigation();
  const { userProfile } = useAuth();
  const { eventId, eventName } = shift;
  if (!eventId || !mayAdministerEvents(userProfile)) return null;
  return (
    <RowGroup>
      <ActionRow
        icon="briefcase"
        iconColor={colors.hvRed}
        label="Open Event Admin"
        onPress={() => navigate('EventAdmin', { eventId, eventName })}
      />
    </RowGroup>
  );
}
