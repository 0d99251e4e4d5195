/*
 * Decides which event's board to open. It loads the list of events, looks for the one that the
 * route names, and shows a chooser as long as there is no event to open. Once there is one, it
 * wraps the board in a provider keyed by the event, so another event starts with fresh board
 * state. Going back from the board depends on how the event was found: a named one leaves the
 * screen, a picked one returns to the chooser.
 */
import { useNavigation, useRoute, type RouteProp } from '@react-navigation/native';
import { useState } from 'react';
import { ScrollView } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { fetchDispatchEvents, type CadEventChoice } from '@/api/dispatch/board';
import { Column } from '@/components/basics/Box';
import { Card } from '@/components/basics/Card';
import { Icon } from '@/components/basics/Icon';
import { SectionTitle } from '@/components/basics/SectionTitle';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { STICKY_HEADER_FADE_HEIGHT } from '@/components/screen/StickyHeader';
import { NotLoaded } from '@/components/states/NotLoaded';
import { useLoaded, type Loaded } from '@/contexts/data/useLoaded';
import { BoardProvider } from '@/contexts/dispatch/BoardProvider';
import type { Read } from '@/services/data/reads';
import { spacing } from '@/theme/tokens';

import type { DispatchRoutes } from '../routes';

import { BoardHeader } from './BoardHeader';
import { BoardScreen } from './BoardScreen';

/**
 * A constant outside the component, so each render asks for the same read.
 */
const dispatchEvents: Read<CadEventChoice[]> = { name: ['dispatch-events'], load: fetchDispatchEvents };

/** Opens an event's board: the one that the route names, or one that the dispatcher chooses. */
export function DispatchLiteScreen() {
  const navigation = useNavigation();
  const { params } = useRoute<RouteProp<DispatchRoutes, 'DispatchLite'>>();
  const events = useLoaded(dispatchEvents);
  // Once set, the event stays until the dispatcher leaves the board. Later loads of the list don't
  // replace it, even if they no longer contain it.
  const [chosen, setChosen] = useState<CadEventChoice | null>(null);
  // Parameters made up of spaces count as absent. For a named event, leaving has to go back in the
  // navigation: clearing the choice would find the same event again at once and reopen its board.
  const isNamed = Boolean(params?.eventId?.trim() || params?.eventName?.trim());

  // Searches only while nothing is chosen. If the route gives neither id nor name, no event
  // matches and the chooser shows.
  const named = chosen ? undefined : events.data?.find((event) => isMeant(event, params));
  // React allows a component to set its own state while it renders, provided that it stops. It
  // does here: on the next render `chosen` is set, so `named` is undefined.
  if (named) setChosen(named);
  const event = chosen ?? named;
  // Also reached while the events are still loading, and when the route names an event that isn't
  // in the list.
  if (!event) return <EventChooser events={events} onChoose={setChosen} onBack={navigation.goBack} />;

  // The request to start with the form counts only if the route names an event as well.
  const startsWithForm = isNamed && params?.initialAction === 'new_incident';
  return (
    <BoardProvider key={event.bubble_id} eventKey={event.bubble_id}>
      <BoardScreen
        event={event}
        startMode={startsWithForm ? 'new_incident' : 'event_select'}
        isChosenHere={!isNamed}
        onLeave={() => (isNamed ? navigation.goBack() : setChosen(null))}
      />
    </BoardProvider>
  );
}

/**
 * Either the id or the name is enough. The id has to equal one of the event's two ids exactly,
 * while the name ignores case and outer spaces, so " Spring Run " finds "spring run".
 */
function isMeant(event: CadEventChoice, params: DispatchRoutes['DispatchLite']): boolean {
  const id = params?.eventId?.trim();
  const name = params?.eventName?.trim().toLowerCase();
  if (id && (event.bubble_id === id || event.id === id)) return true;
  // Without the first condition, a blank name in the route would match an event whose own name is
  // blank.
  return Boolean(name) && event.name.trim().toLowerCase() === name;
}

interface EventChooserProps {
  events: Loaded<CadEventChoice[]>;
  onChoose: (event: CadEventChoice) => void;
  onBack: () => void;
}

/**
 * Goes by whether there is data: an empty list still counts as loaded and gets its own sentence,
 * and only without data does the loading or failed state show.
 */
function EventChooser({ events, onChoose, onBack }: EventChooserProps) {
  const insets = useSafeAreaInsets();
  const [headerHeight, setHeaderHeight] = useState(0);
  return (
    <Column fill background="background">
      <BoardHeader
        title="Dispatch Lite"
        oldSince={events.oldSince}
        onBack={onBack}
        onHeightChange={setHeaderHeight}
      />
      <ScrollView
        contentContainerStyle={{
          flexGrow: 1,
          paddingTop: headerHeight + STICKY_HEADER_FADE_HEIGHT,
          paddingBottom: insets.bottom + spacing.md,
          paddingHorizontal: spacing.md,
        }}
      >
        <Column gap="sm" maxWidth={FRAME_WIDTHS.text} style={{ flexGrow: 1 }}>
          {events.data ? (
            <>
              <SectionTitle title="SELECT EVENT" />
              {events.data.length === 0 && <Text>No active CAD events found.</Text>}
              {events.data.map((event) => (
                <EventRow key={event.id} event={event} onChoose={onChoose} />
              ))}
            </>
          ) : (
            <NotLoaded {...events} failedTitle="Unable to load events" />
          )}
        </Column>
      </ScrollView>
    </Column>
  );
}

/**
 * Hands on the whole event and not its id, since the board reads both its name and its key.
 */
function EventRow({ event, onChoose }: { event: CadEventChoice; onChoose: (event: CadEventChoice) => void }) {
  return (
    <Touchable onPress={() => onChoose(event)}>
      <Card isRow gap="sm">
        <Text fill weight="semiBold">
          {event.name}
        </Text>
        <Icon name="chevron-forward" color="textQuiet" />
      </Card>
    </Touchable>
  );
}
