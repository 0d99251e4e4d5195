import { useNavigation } from '@react-navigation/native';
import { View } from 'react-native';

import type { EventFacts } from '@/api/events/facts';
import { Badge } from '@/components/basics/Badge';
import { Column, Row } from '@/components/basics/Box';
import { Section } from '@/components/basics/SectionTitle';
import { Text } from '@/components/basics/Text';
import { WholeWords } from '@/components/basics/WholeWords';
import { AdminActionTile, AdminActionTiles } from '@/components/scheduling/AdminActionTile';
import { useColumns } from '@/components/screen/Columns';
import { useAuth } from '@/contexts/session/AuthProvider';
import { lastMomentOf } from '@/lib/time/eventTime';
import { formatDateShort } from '@/lib/time/time24';
import { whileSeen } from '@/lib/whileSeen';
import { colors, spacing } from '@/theme/tokens';

import type { StaffedEvent } from './useEventAdminData';
import { VenueCard } from './VenueCard';

interface EventHeadProps {
  event: EventFacts;
  counts: StaffedEvent['counts'];
  /** The day on which a new shift begins. */
  day: string;
  onTitleHeight: (height: number) => void;
}

/** The part of the event's page above its days. On tablets the venue stands beside the rest. */
export function EventHead({ event, counts, day, onTitleHeight }: EventHeadProps) {
  const isWide = useColumns({ most: 2 }) > 1;
  const part = isWide && { flex: 1 };
  return (
    <View style={{ flexDirection: isWide ? 'row' : 'column', gap: spacing.md }}>
      {/* On phones the tiles with the actions come last. */}
      <Column gap="md" justify="between" style={part}>
        <Column gap="sm" onLayout={whileSeen(({ height }) => onTitleHeight(height))}>
          <WholeWords size="hero" weight="bold" color="textHeading" heading={1} numberOfLines={2}>
            {titleOf(event)}
          </WholeWords>
          <EventSummaryRow event={event} shiftsCount={counts} />
        </Column>
        {isWide && <AdminActionGrid event={event} day={day} />}
      </Column>
      <Column style={part}>
        <VenueCard event={event} />
      </Column>
      {!isWide && <AdminActionGrid event={event} day={day} />}
    </View>
  );
}

export const titleOf = ({ eventName }: EventFacts) => eventName ?? 'Event';

interface EventSummaryRowProps {
  event: EventFacts;
  shiftsCount: StaffedEvent['counts'];
}

function EventSummaryRow({ event, shiftsCount }: EventSummaryRowProps) {
  const { filled, total, open } = shiftsCount;
  const openPart = open > 0 ? ` · ${open} open` : '';
  return (
    <Column gap="xs">
      <Row wrap justify="between" gap="sm">
        <Text shrink weight="semiBold">
          {datesOf(event)}
        </Text>
        <StatusBadge event={event} />
      </Row>
      <Row wrap justify="between" style={{ columnGap: 12 }}>
        <Text shrink color="textSecondary">
          {event.venueName ?? 'No venue'}
        </Text>
        <Text color="textSecondary">{total > 0 ? `${filled}/${total} filled${openPart}` : 'No shifts'}</Text>
      </Row>
    </Column>
  );
}

export function StatusBadge({ event }: { event: EventFacts }) {
  const status = event.status?.trim();
  return status ? <Badge label={status} tone={colors.hvBlue} /> : null;
}

function datesOf({ startDate, endDate, timeZone }: EventFacts): string {
  if (!startDate) return 'Dates TBD';
  const start = formatDateShort(startDate, timeZone);
  const end = endDate ? formatDateShort(lastMomentOf(startDate, endDate), timeZone) : start;
  return end === start ? start : `${start} — ${end}`;
}

function AdminActionGrid({ event, day }: Pick<EventHeadProps, 'event' | 'day'>) {
  const { navigate } = useNavigation();
  const mayStaff = useAuth().userProfile?.scheduling;
  const { eventId: eventBubbleId } = event;
  return (
    <Section title="Manage">
      <AdminActionTiles>
        {mayStaff && (
          <AdminActionTile
            icon="add-circle-outline"
            label="Add Shift"
            accent="red"
            onPress={() =>
              navigate('CreateShift', {
                preselectedEventId: eventBubbleId,
                preselectedEventName: event.eventName ?? '',
                defaultDate: day,
              })
            }
          />
        )}
        <AdminActionTile
          icon="medkit-outline"
          label="Facilities"
          onPress={() => navigate('EventSettings', { eventBubbleId, initialTab: 'facilities' })}
        />
        <AdminActionTile
          icon="car-outline"
          label="Units"
          accent="blue"
          onPress={() => navigate('EventSettings', { eventBubbleId, initialTab: 'units' })}
        />
        <AdminActionTile
          icon="settings-outline"
          label="Settings"
          onPress={() => navigate('EventSettings', { eventBubbleId })}
        />
      </AdminActionTiles>
    </Section>
  );
}
