/*
 * Draws the home of the scheduling tools from a table in which each key is a route and each value
 * the text and icon of its tile. A tap on a tile navigates to its key. Only the tile for approvals
 * carries a number, which is loaded here. Whenever the screen gains focus, it also loads the
 * active and upcoming shifts in advance.
 */
import { useFocusEffect, useNavigation } from '@react-navigation/native';
import { useCallback } from 'react';

import { activeUpcoming } from '@/api/scheduling/shifts/adminShifts';
import { pendingApprovalCount } from '@/api/scheduling/reads';
import { Column, Row } from '@/components/basics/Box';
import { CountBadge } from '@/components/basics/CountBadge';
import { Icon, type IconName } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { WholeWords } from '@/components/basics/WholeWords';
import { TouchableCard } from '@/components/basics/TouchableCard';
import { useColor } from '@/components/basics/useColor';
import { forSchedulers } from '@/components/scheduling/forSchedulers';
import { Columns } from '@/components/screen/Columns';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { Screen } from '@/components/screen/Screen';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useAppHeader } from '@/contexts/shell/useAppHeader';
import { loadAhead } from '@/services/data/reads';
import { tint } from '@/theme/tint';

interface TileFacts {
  icon: IconName;
  title: string;
  subtitle: string;
}

/**
 * The order of the entries is the order of the tiles, and a new entry is enough for a new tile.
 * The satisfies clause rejects a key that isn't a route and an entry that lacks a fact, while the
 * keys keep their literal types for navigate. Tiles pass no parameters, so a route listed here
 * must open without them.
 */
const TILES = {
  SchedulingCalendar: {
    icon: 'calendar-outline',
    title: 'Events Calendar',
    subtitle: 'Browse events day by day',
  },
  ActiveShiftsToday: {
    icon: 'pulse-outline',
    title: 'Active and Upcoming Shifts',
    subtitle: "Today's shifts grouped by event with live status",
  },
  RecentEvents: {
    icon: 'time-outline',
    title: 'Recently Active Events',
    subtitle: 'Newly created or edited events',
  },
  OpenShifts: {
    icon: 'briefcase-outline',
    title: 'Open Shifts',
    subtitle: 'Unassigned shifts across events',
  },
  UnpublishedShifts: {
    icon: 'eye-off-outline',
    title: 'Unpublished by Venue',
    subtitle: 'Draft shifts grouped by venue with bulk publish',
  },
  PendingApprovals: {
    icon: 'checkmark-done-outline',
    title: 'Pending Approvals',
    subtitle: 'Bids and trades awaiting review',
  },
  SchedulingSearch: {
    icon: 'search-outline',
    title: 'Search Events',
    subtitle: 'Find events by name, venue, or date',
  },
  VenueManagement: {
    icon: 'business-outline',
    title: 'Manage Venues',
    subtitle: 'Create, edit, or deactivate venues',
  },
} as const satisfies Partial<Record<keyof ReactNavigation.RootParamList, TileFacts>>;

/**
 * Object.keys returns plain strings, so the screen casts them to this type before it looks up a
 * tile or navigates.
 */
type TileRoute = keyof typeof TILES;

/** The first screen of the scheduling tools. */
export const SchedulingScreen = forSchedulers(Home);

function Home() {
  const navigation = useNavigation();
  // Undefined until the count is loaded; the tile then falls back to 0. The age of the data goes
  // to the screen frame, as this count is the only loaded data shown here.
  const { data: waiting, oldSince } = useLoaded(pendingApprovalCount());
  // The callback must stay the same between renders, or the effect would run again on every render
  // while the screen has focus. The empty dependency list ensures that, and the query is still
  // built anew at each focus.
  useFocusEffect(useCallback(() => loadAhead(activeUpcoming()), []));
  // Title, back and the button for a new event go to the app's header, so the Screen below gets no
  // header of its own.
  useAppHeader({
    title: 'Scheduling',
    back: navigation.goBack,
    action: {
      icon: 'add',
      accessibilityLabel: 'Create event',
      onPress: () => navigation.navigate('QuickCreateEvent'),
    },
  });
  return (
    <Screen maxWidth={FRAME_WIDTHS.wide} oldSince={oldSince}>
      <Columns most={2} gapY={12}>
        {(Object.keys(TILES) as TileRoute[]).map((route) => (
          <Tile
            key={route}
            {...TILES[route]}
            count={route === 'PendingApprovals' ? waiting : undefined}
            onPress={() => navigation.navigate(route)}
          />
        ))}
      </Columns>
    </Screen>
  );
}

interface TileProps extends TileFacts {
  count?: number;
  onPress: () => void;
}

/**
 * The default of 0 serves the tiles that never get a count as well as the approvals tile while its
 * count is loading.
 */
function Tile({ icon, title, subtitle, count = 0, onPress }: TileProps) {
  const shade = tint(useColor('primary'), '22');
  return (
    <TouchableCard onPress={onPress} style={{ flexGrow: 1 }}>
      <Row gap={12}>
        <Column center background={shade} radius="md" style={{ width: 48, height: 48 }}>
          <Icon name={icon} size={26} color="primary" />
        </Column>
        <Column fill gap={2}>
          <WholeWords size="action" weight="semiBold">
            {title}
          </WholeWords>
          <Text size="label" color="textQuiet">
            {subtitle}
          </Text>
        </Column>
        <CountBadge count={count} />
        <Icon name="chevron-forward" color="textQuiet" />
      </Row>
    </TouchableCard>
  );
}
