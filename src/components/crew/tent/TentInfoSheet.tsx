import { Linking, ScrollView, View } from 'react-native';

import { fetchTentCrew, fetchTentInfo, type TentCrewMember, type TentInfo } from '@/api/crew/tent';
import { SectionTitle } from '@/components/basics/SectionTitle';
import { useLoaded } from '@/contexts/data/useLoaded';
import type { LegacyUserId } from '@/lib/ids';
import { showAlert } from '@/services/alert';
import type { Read } from '@/services/data/reads';
import { colors, spacing } from '@/theme/tokens';
import { Avatar } from '@/components/basics/Avatar';
import { Badge } from '@/components/basics/Badge';
import { Column, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { IconButton } from '@/components/basics/IconButton';
import { Text } from '@/components/basics/Text';
import { VenueMap } from '@/components/maps/VenueMap';
import { ErrorState } from '@/components/states/ErrorState';
import { LoadingState } from '@/components/states/LoadingState';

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

/** Where the tent is in which one works, and who else is there. */
export function TentInfoSheet({ visible, ...content }: TentInfoSheetProps) {
  return (
    <DarkSheet visible={visible} onRequestClose={content.onClose}>
      <Content {...content} />
    </DarkSheet>
  );
}

function Content({ onClose, facilityBubbleId, viewerRole, viewerBubbleUserId }: ContentProps) {
  const { data, failed, refresh, isRefreshing } = useLoaded(tentOf(facilityBubbleId));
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
        {failed && <ErrorState onRetry={refresh} retrying={isRefreshing} />}
        {!data && !failed && <LoadingState />}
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
        {DIRECTIONS.map(({ label, open }) => (
          <Column key={label} style={{ flexGrow: 1 }}>
            <Button kind="secondary" label={label} onPress={() => void open(place)} />
          </Column>
        ))}
      </Row>
    </Column>
  );
}

const DIRECTIONS = [
  {
    label: 'Apple Maps',
    open: (place: string) =>
      openApp(`maps://?daddr=${place}&dirflg=d`, 'Apple Maps not available on this device.'),
  },
  {
    label: 'Google',
    open: (place: string) =>
      Linking.openURL(`https://www.google.com/maps/dir/?api=1&destination=${place}`).catch(() => {}),
  },
  {
    label: 'Waze',
    open: (place: string) =>
      openApp(
        `https://waze.com/ul?ll=${place}&navigate=yes`,
        'Waze not available',
        'Please install Waze to use this option.',
      ),
  },
];

async function openApp(link: string, failure: string, advice?: string): Promise<void> {
  if (await Linking.canOpenURL(link).catch(() => false)) await Linking.openURL(link).catch(() => {});
  else showAlert(failure, advice);
}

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
