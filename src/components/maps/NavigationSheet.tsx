import { ScrollView, View } from 'react-native';

import { formatLatitude, formatLongitude, type Coordinates } from '@/lib/places/coordinates';
import { directionsIn, type NavigationApp } from '@/services/directions';

import { Column, Row } from '../basics/Box';
import { Icon, type IconName } from '../basics/Icon';
import { IconButton } from '../basics/IconButton';
import { BottomSheetModal } from '../overlays/BottomSheetModal';
import { FRAME_WIDTHS } from '../screen/frameWidths';
import { Text } from '../basics/Text';
import { useStatusInk } from '../basics/useColor';
import { Touchable } from '../basics/Touchable';
import { DestinationMap } from './DestinationMap';
import { useOwnPosition } from './useOwnPosition';

interface NavigationSheetProps extends DestinationProps {
  visible: boolean;
  onClose: () => void;
  sheetTitle?: string;
}

interface DestinationProps {
  /** What the place is to the user, in capitals, such as "ASSIGNED POST". */
  label: string;
  /** The place's name. */
  title: string;
  subtitle?: string | null;
  location: Coordinates;
  distanceText?: string | null;
  /** The color of the pin and the label. */
  accentColor?: `#${string}`;
  apps?: NavigationApp[];
}

/** Shows one destination, and opens the way to it in a navigation app. */
export function NavigationSheet({
  visible,
  onClose,
  sheetTitle = 'Navigate',
  ...destination
}: NavigationSheetProps) {
  return (
    <BottomSheetModal visible={visible} onClose={onClose} backgroundColor="background">
      <Row justify="between" padX="md" padY="sm" maxWidth={FRAME_WIDTHS.text}>
        <Text shrink size="title" weight="semiBold" heading={1}>
          {sheetTitle}
        </Text>
        <IconButton icon="close" label="Close" onPress={onClose} />
      </Row>
      <ScrollView>
        <Destination {...destination} />
      </ScrollView>
    </BottomSheetModal>
  );
}

function Destination({
  label,
  title,
  subtitle,
  location,
  distanceText,
  accentColor = '#1A7C3E',
  apps = ['appleMaps', 'googleMaps', 'what3Words'],
}: DestinationProps) {
  const ownPosition = useOwnPosition();
  const labelInk = useStatusInk(accentColor);
  const place = `${formatLatitude(location.lat)}, ${formatLongitude(location.lng)}`;
  return (
    <Column pad="md" gap="md" maxWidth={FRAME_WIDTHS.text} style={{ paddingTop: 0 }}>
      <View style={{ height: 220, borderRadius: 14, overflow: 'hidden' }}>
        <DestinationMap destination={location} ownPosition={ownPosition} pinColor={accentColor} />
      </View>
      <Column gap="xs">
        <Text size="caption" weight="bold" color={labelInk}>
          {label}
        </Text>
        <Text size="headline" weight="semiBold" color="textHeading">
          {title}
        </Text>
        {subtitle ? <Text color="textSecondary">{subtitle}</Text> : null}
        <Text size="note" color="textSecondary">
          {distanceText ? `${distanceText} · ${place}` : place}
        </Text>
      </Column>
      <Column background="card" border radius="md">
        {APP_ROWS.filter(({ app }) => apps.includes(app)).map((row) => (
          <AppRow
            key={row.app}
            {...row}
            onPress={() => void directionsIn[row.app](`${location.lat},${location.lng}`)}
          />
        ))}
      </Column>
    </Column>
  );
}

interface AppRowLooks {
  name: string;
  icon?: IconName;
}

const APP_ROWS: (AppRowLooks & { app: NavigationApp })[] = [
  { app: 'googleMaps', name: 'Google Maps', icon: 'navigate' },
  { app: 'waze', name: 'Waze', icon: 'car-sport' },
  { app: 'what3Words', name: 'what3words' },
];

function AppRow({ name, icon, onPress }: AppRowLooks & { onPress: () => void }) {
  return (
    <Touchable accessibilityRole="link" onPress={onPress}>
      <Row pad="md" gap="md">
        <Column
          center
          background="inputBackground"
          border
          style={{ width: 40, height: 40, borderRadius: 10 }}
        >
          {icon ? (
            <Icon name={icon} />
          ) : (
            <Text weight="bold" maxFontSizeMultiplier={1.3} aria-hidden>
              {'///'}
            </Text>
          )}
        </Column>
        <Text fill weight="medium">
          {name}
        </Text>
        <Icon name="open-outline" color="iconSecondary" />
      </Row>
    </Touchable>
  );
}
