import { ScrollView, View } from 'react-native';

import { fetchTentCrew, fetchTentInfo, type TentCrewMember, type TentInfo } from '@/api/crew/tent';
import { SectionTitle } from '@/components/basics/SectionTitle';
import { useLoaded } from '@/contexts/data/useLoaded';
import type { LegacyUserId } from '@/lib/ids';
import type { Read } from '@/services/data/reads';
import { directionsIn } from '@/services/directions';
import { colors, spacing } from '@/theme/tokens';
import { Avatar } from '@/components/basics/Avatar';
import { Badge } from '@/components/basics/Badge';
import { Column, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { IconButton } from '@/components/basics/IconButton';
import { Text } from '@/components/basics/Text';
import { VenueMap } from '@/components/maps/VenueMap';
import { NotLoaded } from '@/components/states/NotLoaded';

import { DarkSheet } from '../DarkSheet';
import { groupTentCrew } from './tentCrew';

interface TentInfoSheetProps extends ContentProps {
  visible: boolean;
}

interface ContentProps {
  onClose: () => void;
  facilityBubbleId: string;
  viewerRole: string | null;
  viewerBubbleUserId: LegacyUserId | null;
}

const tentOf = (id: string): Read<{ tent: TentInfo | null; crew: TentCrewMember[] }> => ({
  name: ['shifts', 'tent', id],
  load: async () => {
    const [tent, crew] = await Promise.all([fetchTentInfo(id), fetchTentCrew(id)]);
    return { tent, crew };
  },
});

/** Where the user's tent is, and who else works there. */
export function TentInfoSheet({ visible, ...content }: TentInfoSheetProps) {
  return (
    <DarkSheet visible={visible} onRequestClose={content.onClose}>
      <Content {...content} />
    </DarkSheet>
  );
}

function Content({ onClose, facilityBubbleId, viewerRole, viewerBubbleUserId }: ContentProps) {
  const loaded = useLoaded(tentOf(facilityBubbleId));
  const { data } = loaded;
  return (
    <>
      <Row gap="sm" align="start" padX="md">
        <Column fill gap="xs">
          <Text size="caption" weight="bold" color="textQuiet">
            ASSIGNED FACILITY
          </Text>
          <Text size="title" weight="bold" heading={1}>
            {data?.tent?.facilityName || 'Medical Facility'}
          </Text>
          {viewerRole && <Text color="textSecondary">{`You are assigned as ${viewerRole}`}</Text>}
        </Column>
        <IconButton icon="close" label="Close" onPress={onClose} />
      </Row>
      <ScrollView contentContainerStyle={{ padding: spacing.md, gap: spacing.lg }}>
        {!data && <NotLoaded {...loaded} />}
        {data && (
          <>
            <Place tent={data.tent} />
            <Crew crew={data.crew} viewerId={viewerBubbleUserId} />
          </>
        )}
      </ScrollView>
    </>
  );
}

function Place({ tent }: { tent: TentInfo | null }) {
  if (!tent || tent.latitude === null || tent.longitude === null) {
    return <Text color="textQuiet">No GPS coordinates configured for this tent yet.</Text>;
  }
  const { latitude: lat, longitude: lng, facilityName } = tent;
  const place = `${lat},${lng}`;
  return (
    <Column gap="sm">
      <SectionTitle title="Location" />
      <View style={{ height: 160, borderRadius: 12, overflow: 'hidden' }}>
        <VenueMap position={{ lat, lng }} title={facilityName} />
      </View>
      <Row gap="sm" wrap>
        {DIRECTIONS.map(({ app, label }) => (
          <Column key={app} style={{ flexGrow: 1 }}>
            <Button kind="secondary" label={label} onPress={() => void directionsIn[app](place)} />
          </Column>
        ))}
      </Row>
    </Column>
  );
}

const DIRECTIONS = [
  { app: 'appleMaps', label: 'Apple Maps' },
  { app: 'googleMaps', label: 'Google' },
  { app: 'waze', label: 'Waze' },
] as const;

function Crew({ crew, viewerId }: { crew: TentCrewMember[]; viewerId: LegacyUserId | null }) {
  const { lead, ...groups } = groupTentCrew(crew);
  if (crew.length === 0) return <Text color="textQuiet">No other staff on-shift right now.</Text>;
  const sections = [
    { title: 'Tent Lead', members: lead ? [lead] : [] },
    { title: 'Physicians & Nurses', members: groups.advanced },
    { title: 'EMTs & Medics', members: groups.field },
    { title: 'Support', members: groups.support },
  ];
  return sections
    .filter(({ members }) => members.length > 0)
    .map(({ title, members }) => (
      <Column key={title} gap="sm">
        <SectionTitle title={title} />
        {members.map((member) => (
          <Member
            key={member.bubbleUserId}
            member={member}
            isViewer={member.bubbleUserId === viewerId}
            isLead={member === lead}
          />
        ))}
      </Column>
    ));
}

interface MemberProps {
  member: TentCrewMember;
  isViewer: boolean;
  isLead: boolean;
}

function Member({ member, isViewer, isLead }: MemberProps) {
  const { fullName, photoUrl, role, clockedIn } = member;
  return (
    <Row gap={12} pad={isLead ? 12 : 0} radius="md" background={isLead ? colors.card : undefined}>
      <Avatar name={fullName} photo={photoUrl} size={isLead ? 56 : 40} />
      <Column fill>
        <Text weight="semiBold">{isViewer ? `${fullName} (you)` : fullName}</Text>
        {role && (
          <Text size="note" color="textQuiet">
            {role}
          </Text>
        )}
      </Column>
      {clockedIn && <Badge label="Checked in" tone="success" />}
    </Row>
  );
}
