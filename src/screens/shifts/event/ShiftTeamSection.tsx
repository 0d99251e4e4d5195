import { useNavigation } from '@react-navigation/native';

import type { Shift } from '@/api/shifts/shift';
import { shiftTeam, type ShiftTeamMember } from '@/api/shifts/team';
import { Avatar } from '@/components/basics/Avatar';
import { Column, Row } from '@/components/basics/Box';
import { Card } from '@/components/basics/Card';
import { Divider } from '@/components/basics/Divider';
import { IconText } from '@/components/basics/IconText';
import { SectionTitle } from '@/components/basics/SectionTitle';
import { Text } from '@/components/basics/Text';
import { TextButton } from '@/components/basics/TextButton';
import { useColor } from '@/components/basics/useColor';
import { OldDataLine } from '@/components/states/OldDataLine';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useAuth } from '@/contexts/session/AuthProvider';
import { formatEventHours } from '@/lib/time/eventTime';

interface ShiftTeamSectionProps {
  shift: Pick<Shift, 'shiftId' | 'eventId' | 'eventName' | 'timeZone'>;
}

/** The colleagues who work at the event during the shift. Shows nothing until they are loaded. */
export function ShiftTeamSection({ shift }: ShiftTeamSectionProps) {
  const { shiftId, eventId, eventName, timeZone } = shift;
  const { navigate } = useNavigation();
  const { user } = useAuth();
  const { data: team = [], oldSince } = useLoaded(shiftId ? shiftTeam(shiftId, eventId) : null);
  const others = team.filter(({ id }) => id !== user?.userId);
  if (!user || others.length === 0) return null;
  return (
    <Card>
      <SectionTitle
        title="Working With You"
        action={
          <TextButton
            label="View all"
            size="body"
            accessibilityLabel="View full team"
            onPress={() => eventId && navigate('ShiftTeam', { eventId, eventName, shiftId })}
          />
        }
      />
      {others.map((member, index) => (
        <Column key={member.id} gap="sm">
          {index > 0 && <Divider inset={56} />}
          <Colleague member={member} timeZone={timeZone} />
        </Column>
      ))}
      <IconText icon="people-outline" size="note" color="textQuiet">
        {`${team.length} staff scheduled during this shift`}
      </IconText>
      <OldDataLine since={oldSince} />
    </Card>
  );
}

interface ColleagueProps {
  member: ShiftTeamMember;
  /** The event's time zone. */
  timeZone: string | null;
}

function Colleague({ member, timeZone }: ColleagueProps) {
  const name = member.fullName || 'Team member';
  const { shiftType, role, startDate, endDate } = member;
  const hours = startDate && endDate && formatEventHours(startDate, endDate, timeZone, ' (Local)');
  const facts = [shiftType || role, hours].filter(Boolean);
  return (
    <Row gap={12}>
      <Avatar name={name} photo={member.photo} />
      <Column fill>
        <Text weight="semiBold" numberOfLines={1}>
          {name}
        </Text>
        <Text size="note" color="textQuiet">
          {facts.join(' · ')}
        </Text>
      </Column>
      {member.checkInStatus === 'checked_in' && <OnSite />}
    </Row>
  );
}

function OnSite() {
  const backgroundColor = useColor('success');
  return (
    <Row gap={6}>
      <Column style={{ width: 8, height: 8, borderRadius: 4, backgroundColor }} />
      <Text size="note" weight="semiBold" color="success">
        On site
      </Text>
    </Row>
  );
}
