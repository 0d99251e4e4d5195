/*
 * Lays out the page of a shift or an event: a map band as the header of `Screen`, then the title,
 * then the content in one or two columns. `EventPageFrame` keeps the place, the directions and the
 * content for itself and passes its other props on to `Screen`. The band's height depends on the
 * window, the text size and whether the place has a pin. The round buttons float over the map, and
 * `TitleBlock` chooses the way to reach the place from what is known about it.
 */
import { useNavigation } from '@react-navigation/native';
import type { ReactNode } from 'react';
import { useWindowDimensions, View } from 'react-native';

import { mayAdministerEvents } from '@/api/scheduling/rights';
import type { Shift } from '@/api/shifts/shift';
import { useAuth } from '@/contexts/session/AuthProvider';
import { useScreenInsets } from '@/contexts/shell/useScreenInsets';
import { searchInMaps } from '@/services/device/mapSearch';
import { spacing } from '@/theme/tokens';

import { Column, Row } from '../basics/Box';
import { IconButton } from '../basics/IconButton';
import { Text } from '../basics/Text';
import { WholeWords } from '../basics/WholeWords';
import { useColumns } from '../screen/Columns';
import { FRAME_WIDTHS } from '../screen/frameWidths';
import { Screen } from '../screen/Screen';
import { EventMapHero, pinOf } from './EventMapHero';
import { WrongClockLine } from '../states/WrongClockLine';

/** A shift's place, or that of an event alone. */
export type EventPlace = Pick<
  Shift,
  'eventId' | 'eventName' | 'venueName' | 'address' | 'latitude' | 'longitude'
>;

interface EventPageFrameProps {
  place: EventPlace;
  /**
   * If this is missing, the button beside the title searches for the address in Maps instead, and
   * without an address there is no button.
   */
  onDirections?: () => void;
  refresh: () => void;
  isRefreshing: boolean;
  oldSince?: Date | null;
  /** Stands beside the other content where there is room for two columns. */
  first?: ReactNode;
  children: ReactNode;
  footer?: ReactNode;
}

/** The frame of a shift's or an event's page. The map stays in place while the content below it scrolls. */
export function EventPageFrame({ place, onDirections, first, children, ...screen }: EventPageFrameProps) {
  // With two columns, `first` and the children each take half of the row. If `first` is missing,
  // the children fill the whole width.
  const isWide = useColumns({ most: 2 }) > 1;
  return (
    <Screen {...screen} maxWidth={FRAME_WIDTHS.wide} header={<MapBand place={place} />}>
      <WrongClockLine />
      <TitleBlock place={place} onDirections={onDirections} />
      <View style={{ flexDirection: isWide ? 'row' : 'column', gap: spacing.md }}>
        {first && (
          <Column gap="md" style={isWide && { flex: 1 }}>
            {first}
          </Column>
        )}
        <Column gap="md" style={isWide && { flex: 1 }}>
          {children}
        </Column>
      </View>
    </Screen>
  );
}

/**
 * Without a pin the band is exactly this high, which leaves room for the floating buttons and the
 * note about the missing position.
 */
const MIN_BAND = 72;
const MAX_BAND = 240;
const SHARE_OF_HEIGHT = 0.22;

function MapBand({ place }: { place: EventPlace }) {
  const navigation = useNavigation();
  const { userProfile } = useAuth();
  const { top } = useScreenInsets();
  const { height, fontScale } = useWindowDimensions();
  const { eventId } = place;
  // Larger text makes the band lower, which leaves more of the window to the content. With a pin,
  // a window 800 high gives 176 at normal text size and 88 at double size, while one 1200 high
  // would give 264 and is held to 240. Without a pin the share is 0, and the next line raises it
  // to 72.
  const share = pinOf(place) ? (height * SHARE_OF_HEIGHT) / fontScale : 0;
  const band = Math.min(Math.max(share, MIN_BAND), MAX_BAND);
  // The top inset is added to the band because the map reaches up behind the status bar, while the
  // buttons start below it. The row lets touches through between its buttons, so the map there
  // still gets them.
  return (
    <View>
      <EventMapHero shift={place} height={top + band} />
      <Row
        justify="between"
        padX="md"
        pointerEvents="box-none"
        style={{ position: 'absolute', left: 0, right: 0, top: top + 12 }}
      >
        <IconButton icon="chevron-back" label="Back" background="surface" onPress={navigation.goBack} />
        {mayAdministerEvents(userProfile) && eventId && (
          <IconButton
            icon="settings-outline"
            label="Event settings"
            background="surface"
            onPress={() => navigation.navigate('EventSettings', { eventBubbleId: eventId })}
          />
        )}
      </Row>
    </View>
  );
}

/**
 * The venue and the address are tested with `? … : null` and not with `&&`, since an empty string
 * would otherwise land in the row outside a `Text`, which React Native doesn't allow. Directions
 * from the caller win over the search by address.
 */
function TitleBlock({ place, onDirections }: Pick<EventPageFrameProps, 'place' | 'onDirections'>) {
  const { eventName, venueName, address } = place;
  return (
    <Row gap="md" align="start">
      <Column fill gap={2}>
        <WholeWords size="headline" weight="bold" color="textHeading" heading={1}>
          {eventName}
        </WholeWords>
        {venueName ? <Text weight="medium">{venueName}</Text> : null}
        {address ? (
          <Text size="label" color="textSecondary">
            {address}
          </Text>
        ) : null}
      </Column>
      {onDirections ? (
        <IconButton
          icon="navigate"
          label="Get directions"
          background="primary"
          color="primaryContrast"
          onPress={onDirections}
        />
      ) : address ? (
        <IconButton
          icon="search"
          label="Search address in Maps"
          background="primary"
          color="primaryContrast"
          onPress={() => void searchInMaps(address)}
        />
      ) : null}
    </Row>
  );
}
