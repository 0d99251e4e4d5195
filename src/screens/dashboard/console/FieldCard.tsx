/*
 * Shows the unit of the active assignment as a card, with its incident and its post, or with a
 * note and the names of the colleagues when it has neither. The sections read the assignment from
 * the context themselves, so the card passes them nothing and only decides what goes between and
 * after them. The list of the site's active incidents hangs on eventId instead, and opens in a
 * sheet.
 */
import { useState } from 'react';

import { fetchFullNames } from '@/api/dispatch/units';
import { Badge } from '@/components/basics/Badge';
import { Column, Row } from '@/components/basics/Box';
import { Divider } from '@/components/basics/Divider';
import { Text } from '@/components/basics/Text';
import { TextButton } from '@/components/basics/TextButton';
import { AssignmentBannerRow } from '@/components/crew/assignment/AssignmentBannerRow';
import { useActiveAssignment } from '@/contexts/crew/ActiveAssignmentProvider';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useAuth } from '@/contexts/session/AuthProvider';
import type { LegacyUserId } from '@/lib/ids';
import type { Read } from '@/services/data/reads';
import { colors } from '@/theme/tokens';

import { BandCard } from '../cards/BandCard';
import { ActiveIncidentsListSheet } from './ActiveIncidentsListSheet';
import { IncidentSection } from './IncidentSection';
import { PostSection } from './PostSection';

/** The unit on which somebody works, with its call and its post. */
export function FieldCard({ eventId }: { eventId: string | undefined }) {
  // The label takes unitIdSearchable first and unitId second. With neither, the trim leaves plain
  // 'Unit' without a space at its end.
  const { unitId, unitIdSearchable, unitStatus, currentPost, hasActiveIncident } = useActiveAssignment();
  const [isListOpen, setListOpen] = useState(false);
  return (
    <BandCard color="success" label={`Unit ${unitIdSearchable ?? unitId ?? ''}`.trim()} state={unitStatus}>
      <Column pad="md" gap="md">
        <AssignmentBannerRow />
        <IncidentSection />
        {hasActiveIncident && currentPost && <Divider inset={0} />}
        <PostSection />
        {!hasActiveIncident && !currentPost && <WithoutPost />}
        {eventId && (
          <>
            <TextButton
              label="⚑ Active incidents on site ▸"
              accessibilityLabel="Active incidents on site"
              color={colors.hvRed}
              size="body"
              onPress={() => setListOpen(true)}
            />
            <ActiveIncidentsListSheet
              visible={isListOpen}
              onClose={() => setListOpen(false)}
              eventBubbleId={eventId}
            />
          </>
        )}
      </Column>
    </BandCard>
  );
}

/**
 * The ids are part of the name, so another crew makes another read: for the ids a and b the name
 * is 'full names', a, b. Building the read asks for nothing yet; the request goes out when load is
 * called.
 */
const namesOf = (crew: LegacyUserId[]): Read<string[]> => ({
  name: ['full names', ...crew],
  load: () => fetchFullNames(crew),
});

function WithoutPost() {
  const { unitCrew } = useActiveAssignment();
  const userId = useAuth().user?.userId;
  // The user is taken out of the list, so somebody alone on a unit sees just 'No post assigned'.
  // While the names aren't there, the empty default keeps the heading away as well. If the user's
  // id isn't known, nobody is taken out.
  const { data: crew = [] } = useLoaded(namesOf(unitCrew.filter((member) => member !== userId)));
  return (
    <Column gap="sm">
      <Text color="textSecondary">No post assigned</Text>
      {crew.length > 0 && (
        <>
          <Text capitals size="note" weight="semiBold" color="textQuiet">
            On your unit
          </Text>
          <Row wrap gap="sm">
            {crew.map((name, index) => (
              <Badge key={index} icon="person" label={name} />
            ))}
          </Row>
        </>
      )}
    </Column>
  );
}
