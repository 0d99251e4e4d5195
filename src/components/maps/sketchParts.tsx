/*
 * Two overlays for a map sketch: faint grid lines for inside an Svg, and a link in the lower right
 * corner that opens the place in Google Maps. Neither reads the other, so a drawing can use one
 * without the other.
 */
import { Linking } from 'react-native';
import { Line } from 'react-native-svg';

import type { Coordinates } from '@/lib/places/coordinates';
import { tint } from '@/theme/tint';

import { Row } from '../basics/Box';
import { Icon } from '../basics/Icon';
import { Text } from '../basics/Text';
import { Touchable } from '../basics/Touchable';
import { useColor } from '../basics/useColor';

/** Labels on a drawing must not cover it, however large the texts beside it are. */
export const SMALL = { maxFontSizeMultiplier: 1.3 };

/** Lines of latitude and longitude that fill the Svg around them. */
export function GridLines() {
  // Places and ends are percentages, so the grid fits an Svg of whatever size without measuring
  // it.
  const stroke = tint(useColor('inputBorder'), '40');
  return (
    <>
      {[10, 30, 50, 70, 90].map((place) => (
        <Line key={`x${place}`} x1={`${place}%`} x2={`${place}%`} y1="0" y2="100%" stroke={stroke} />
      ))}
      {[14, 50, 86].map((place) => (
        <Line key={`y${place}`} y1={`${place}%`} y2={`${place}%`} x1="0" x2="100%" stroke={stroke} />
      ))}
    </>
  );
}

/**
 * The link is positioned absolutely, so it lies over its parent and takes no room in the layout.
 * The query needs the latitude first: lat 40.5 and lng -74 give "query=40.5,-74".
 */
export function OpenMapLink({ place: { lat, lng } }: { place: Coordinates }) {
  function openMap() {
    void Linking.openURL(`https://www.google.com/maps/search/?api=1&query=${lat},${lng}`);
  }
  return (
    <Touchable
      accessibilityRole="link"
      onPress={openMap}
      style={{ position: 'absolute', right: 8, bottom: 8 }}
    >
      <Row padX={12} gap="xs" background="card" border radius="sm" style={{ height: 36 }}>
        <Text size="note" weight="semiBold" {...SMALL}>
          Open map
        </Text>
        <Icon name="open-outline" size={16} />
      </Row>
    </Touchable>
  );
}
