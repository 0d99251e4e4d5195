/*
 * Loads the team of a shift and shows a card for each member, with a badge for whether they are
 * there. The list and the counts above it read the same loaded result, so they agree with each
 * other. `LoadedList` gets that result whole and chooses between the cards, the placeholder and
 * the empty state.
 */
import { shiftTeam, type ShiftTeamMember } from '@/api/shifts/team';
import { Avatar } from '@/components/basics/Avatar';
import { Badge } from '@/components/basics/Badge';
import { Column, Row } from '@/components/basics/Box';
import { Card } from '@/components/basics/Card';
import { Text } from '@/components/basics/Text';
import type { ColorValue } from '@/components/basics/useColor';
import { LoadedList } from '@/components/lists/LoadedList';
import { useColumns } from '@/components/screen/Columns';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { EmptyState } from '@/components/states/EmptyState';
import { LoadingState } from '@/components/states/LoadingState';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useAuth } from '@/contexts/session/AuthProvider';
import type { ScreenProps } from '@/lib/navigation/routes';

import type { ShiftRoutes } from './routes';

/**
 * The keys are the values of `checkInStatus`, and a member's entry is spread into their badge as
 * props. `as const` keeps each value as a literal type, so "alert" isn't widened to any string.
 */
const STATES = {
  checked_in: { label: 'Checked In', icon: 'checkmark-circle', tone: 'success' },
  checked_out: { label: 'Checked Out', icon: 'checkmark-done', tone: 'textSecondary' },
  not_checked_in: { label: 'Not Checked In', icon: 'time', tone: 'alert' },
} as const;

/** The people who work at the event during the shift, and which of them are there. */
export function ShiftTeamScreen({ route: { params }, navigation }: ScreenProps<ShiftRoutes, 'ShiftTeam'>) {
  const { shiftId, eventId, eventName } = params;
  const { user } = useAuth();
  // Passes null as long as the user or the shift is missing, so `shiftTeam` is called only with
  // both at hand.
  const team = useLoaded(user && shiftId ? shiftTeam(shiftId, eventId) : null);
  const columns = useColumns({ most: 2 });
  return (
    <Screen
      scroll={false}
      maxWidth={FRAME_WIDTHS.wide}
      header={<ScreenHeader title="Team" subtitle={eventName} onBack={navigation.goBack} />}
    >
      <LoadedList
        {...team}
        columns={columns}
        maxWidth={FRAME_WIDTHS.wide}
        keyOf={({ id }) => id}
        renderItem={(member) => <MemberCard member={member} isOwn={member.id === user?.userId} />}
        placeholder={<LoadingState label="Loading team members..." />}
        empty={
          <EmptyState
            icon="people-outline"
            title="No team members found"
            message="Team information may not be available or you may not have permission to view it."
          />
        }
      >
        {team.data && <Counts team={team.data} />}
      </LoadedList>
    </Screen>
  );
}

/**
 * Those who have checked out count only towards the total, so the other two numbers needn't add up
 * to it. With 5 people, 2 of them there, 1 pending and 2 gone, the card shows 5, 2 and 1.
 */
function Counts({ team }: { team: ShiftTeamMember[] }) {
  const having = (status: ShiftTeamMember['checkInStatus']) =>
    team.filter(({ checkInStatus }) => checkInStatus === status).length;
  return (
    <Card isRow wrap gap="md">
      <Count label="Total" count={team.length} color="textPrimary" />
      <Count label="Checked In" count={having('checked_in')} color="success" />
      <Count label="Pending" count={having('not_checked_in')} color="alert" />
    </Card>
  );
}

/**
 * `accessible` joins the number and its label into one element, so a screen reader speaks them
 * together.
 */
const Count = ({ label, count, color }: { label: string; count: number; color: ColorValue }) => (
  <Column accessible align="center" style={{ flexGrow: 1 }}>
    <Text size="hero" weight="bold" color={color}>
      {count}
    </Text>
    <Text size="label" color="textSecondary" align="center">
      {label}
    </Text>
  </Column>
);

/**
 * The second line avoids saying the same thing twice. Role "Medic" with shift type "Night" gives
 * "Medic • Night", two equal values give just one, and a missing role gives "Team Member • Night".
 */
function MemberCard({ member, isOwn }: { member: ShiftTeamMember; isOwn: boolean }) {
  const { fullName, photo, role, shiftType, checkInStatus } = member;
  const name = fullName || 'Team Member';
  return (
    <Card isRow gap="md">
      <Avatar name={fullName} photo={photo} size={52} />
      <Column fill gap="xs">
        <Text size="action" weight="semiBold">
          {name}
          {isOwn && (
            <Text size="action" weight="semiBold" color="accent">
              {' (You)'}
            </Text>
          )}
        </Text>
        <Text size="label" color="textSecondary">
          {(role || 'Team Member') + (shiftType && shiftType !== role ? ` • ${shiftType}` : '')}
        </Text>
        <Row>
          <Badge {...STATES[checkInStatus]} />
        </Row>
      </Column>
    </Card>
  );
}
