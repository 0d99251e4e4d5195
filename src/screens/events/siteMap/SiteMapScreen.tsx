import { useMemo, useState } from 'react';
import {
  ScrollView,
  StyleSheet,
  useWindowDimensions,
  type LayoutRectangle,
  type ViewProps,
} from 'react-native';

import type { EventLocation } from '@/api/dispatch/eventLocations';
import { categoryFor, getMarkerColor, whereabouts, type CategoryChip } from '@/api/events/places';
import { Column, Disc, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { CountBadge } from '@/components/basics/CountBadge';
import { Icon } from '@/components/basics/Icon';
import { IconButton } from '@/components/basics/IconButton';
import { Spinner } from '@/components/basics/Spinner';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { usePendingResult } from '@/components/editors/useEditedField';
import { NavigationSheet } from '@/components/maps/NavigationSheet';
import { SiteMap, type SitePin } from '@/components/maps/site/SiteMap';
import { shapesOf } from '@/components/maps/site/siteZones';
import { useAppToast } from '@/components/overlays/AppToastProvider';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { NotLoaded } from '@/components/states/NotLoaded';
import { useScreenInsets } from '@/contexts/shell/useScreenInsets';
import { useEventLocations } from '@/contexts/dispatch/useEventLocations';
import type { ScreenProps } from '@/lib/navigation/routes';
import { whileSeen } from '@/lib/whileSeen';
import { showAlert } from '@/services/alert';
import { attempt } from '@/services/attempt';
import { spacing } from '@/theme/tokens';

import type { EventRoutes } from '../routes';
import { CategoryChips } from './CategoryChips';
import { chosenPlace } from './chosenPlace';

/** The width that the map's own buttons need at its right edge. */
const BUTTON_ROOM = 64;

/** An event's grounds with their areas and places. */
export function SiteMapScreen({ route, navigation }: ScreenProps<EventRoutes, 'SiteMap'>) {
  const { eventId, eventName } = route.params;
  const { locations, zones, loading, syncing, sync, ...reading } = useEventLocations(eventId);
  const { showToast } = useAppToast();
  const insets = useScreenInsets();
  const [chip, setChip] = useState<CategoryChip>('all');
  const [focused, setFocused] = useState<{ id: string | null; turn: number }>({ id: null, turn: 0 });
  const [isNavigating, setNavigating] = useState(false);
  const window = useWindowDimensions();
  const [controls, setControls] = useState<LayoutRectangle>();
  const [card, setCard] = useState<LayoutRectangle>();

  const focus = (id: string) =>
    setFocused(({ turn }) => ({
      id: locations.some((place) => place.id === id) ? id : null,
      turn: turn + 1,
    }));
  const clear = () => setFocused(({ turn }) => ({ id: null, turn }));
  usePendingResult(chosenPlace, focus);

  const selected = locations.find(({ id }) => id === focused.id);
  const shapes = useMemo(() => shapesOf(zones), [zones]);
  const places = useMemo(() => locations.flatMap(toPin), [locations]);
  const pins = useMemo(
    () =>
      chip === 'all'
        ? []
        : places.filter(({ id, place }) => id !== focused.id && categoryFor(place) === chip),
    [places, chip, focused.id],
  );
  const extent = useMemo(
    () => [...places.map(({ position }) => position), ...shapes.flatMap(({ points }) => points)],
    [places, shapes],
  );

  // On wide screens the chosen place's card leaves the map's edges free.
  const isBeside = window.width > FRAME_WIDTHS.narrow + 2 * BUTTON_ROOM;
  const free = {
    top: controls ? controls.y + controls.height + spacing.sm : 0,
    bottom: (selected && !isBeside && card?.y ? card.y : window.height) - spacing.sm,
  };

  const download = () =>
    attempt(sync, {
      failureTitle: 'Map not saved',
      failureAdvice: 'Any earlier copy is still on your phone.',
      then: () => showToast('Map saved', 'You can now use it offline.', 'success'),
    });

  if (loading || reading.failed) {
    return (
      <Screen header={<ScreenHeader title="Site Map" subtitle={eventName} onBack={navigation.goBack} />}>
        <NotLoaded {...reading} />
      </Screen>
    );
  }
  return (
    <Column fill background="background">
      <SiteMap
        shapes={shapes}
        pins={pins}
        selected={selected ? selectedPin(selected) : null}
        turn={focused.turn}
        extent={extent}
        free={free}
        onPin={focus}
        onTapAway={clear}
      />
      <Column
        justify="between"
        gap={isBeside ? 'sm' : BUTTON_ROOM}
        pointerEvents="box-none"
        style={[
          StyleSheet.absoluteFill,
          {
            paddingTop: insets.top + spacing.sm,
            paddingRight: insets.right + spacing.md,
            paddingBottom: insets.bottom + spacing.md,
            paddingLeft: insets.left + spacing.md,
          },
        ]}
      >
        <Controls
          eventName={eventName}
          count={locations.length}
          chip={chip}
          onChip={setChip}
          isDownloading={syncing}
          onDownload={() => void download()}
          onBack={navigation.goBack}
          onLayout={whileSeen(setControls)}
          onSearch={() => navigation.navigate('SiteLocationPicker', { eventId, eventName })}
        />
        {selected && (
          <PlaceCard
            place={selected}
            onLayout={whileSeen(setCard)}
            onClose={clear}
            onNavigate={() =>
              selected.lat === null || selected.lng === null
                ? showAlert('No Coordinates', 'Location coordinates not available.')
                : setNavigating(true)
            }
          />
        )}
      </Column>
      {selected && selected.lat !== null && selected.lng !== null && (
        <NavigationSheet
          visible={isNavigating}
          onClose={() => setNavigating(false)}
          sheetTitle="Location"
          label="LOCATION"
          title={selected.name}
          subtitle={whereabouts(selected) || null}
          location={{ lat: selected.lat, lng: selected.lng }}
          accentColor={getMarkerColor(selected)}
        />
      )}
    </Column>
  );
}

function toPin(place: EventLocation): (SitePin & { place: EventLocation })[] {
  const { id, name, lat, lng } = place;
  if (lat === null || lng === null) return [];
  return [{ id, name, place, color: getMarkerColor(place), position: { lat, lng } }];
}

/** The chosen place's pin, in the place's own color if it has one. */
function selectedPin(place: EventLocation): SitePin | null {
  const [pin] = toPin(place);
  return pin ? { ...pin, color: place.fill_color || place.stroke_color || pin.color } : null;
}

interface ControlsProps {
  eventName?: string;
  count: number;
  chip: CategoryChip;
  onChip: (chip: CategoryChip) => void;
  isDownloading: boolean;
  onDownload: () => void;
  onBack: () => void;
  onSearch: () => void;
  onLayout: ViewProps['onLayout'];
}

function Controls({
  eventName,
  count,
  chip,
  onChip,
  isDownloading,
  onDownload,
  onBack,
  onSearch,
  onLayout,
}: ControlsProps) {
  return (
    <Column gap="sm" maxWidth={FRAME_WIDTHS.text} pointerEvents="box-none" onLayout={onLayout}>
      <Row gap="sm" pointerEvents="box-none">
        <IconButton icon="chevron-back" label="Back" background="card" onPress={onBack} />
        <Row fill justify="center" style={{ pointerEvents: 'none' }}>
          {eventName ? (
            <Row background="card" border padX="md" padY="sm" style={{ borderRadius: 24, flexShrink: 1 }}>
              <Text shrink weight="semiBold" numberOfLines={1} heading={1} maxFontSizeMultiplier={1.5}>
                {eventName}
              </Text>
            </Row>
          ) : null}
        </Row>
        {isDownloading ? (
          <Disc size={48} background="card">
            <Spinner label="Downloading" />
          </Disc>
        ) : (
          <IconButton
            icon="cloud-download-outline"
            label="Download map data for offline use"
            background="card"
            onPress={onDownload}
          />
        )}
      </Row>
      <Touchable accessibilityLabel={`Search locations, ${count}`} onPress={onSearch}>
        <Row gap="sm" background="card" border padX="md" style={{ minHeight: 48, borderRadius: 24 }}>
          <Icon name="search" color="iconSecondary" />
          <Text fill color="textSecondary">
            Search locations
          </Text>
          <CountBadge count={count} />
        </Row>
      </Touchable>
      <CategoryChips chip={chip} onChip={onChip} />
    </Column>
  );
}

interface PlaceCardProps {
  place: EventLocation;
  onClose: () => void;
  onNavigate: () => void;
  onLayout: ViewProps['onLayout'];
}

function PlaceCard({ place, onClose, onNavigate, onLayout }: PlaceCardProps) {
  const where = [place.zone_grid && `Zone ${place.zone_grid}`, place.description].filter(Boolean).join(' · ');
  return (
    <Column
      background="card"
      border
      radius="lg"
      pad="md"
      gap="md"
      maxWidth={FRAME_WIDTHS.narrow}
      style={{ flexShrink: 1 }}
      onLayout={onLayout}
    >
      <Row gap="sm" style={{ flexShrink: 1 }}>
        <Disc size={12} background={getMarkerColor(place)} />
        <ScrollView
          style={{ alignSelf: 'stretch' }}
          contentContainerStyle={{ flexGrow: 1, justifyContent: 'center' }}
        >
          <Text size="title" weight="semiBold" heading={2} aria-live="polite" maxFontSizeMultiplier={1.5}>
            {place.name}
          </Text>
          {where ? (
            <Text size="label" color="textSecondary">
              {where}
            </Text>
          ) : null}
        </ScrollView>
        <IconButton icon="close" label="Clear selection" onPress={onClose} />
      </Row>
      <Button icon="navigate" label="Navigate" onPress={onNavigate} />
    </Column>
  );
}
