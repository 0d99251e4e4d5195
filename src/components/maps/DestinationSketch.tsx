import { Linking, View } from 'react-native';
import Svg, { Circle, Line } from 'react-native-svg';

import { formatLatitude, formatLongitude } from '../../lib/places/coordinates';
import { tint } from '../../theme/tint';
import { Column, Row } from '../basics/Box';
import { Icon } from '../basics/Icon';
import { Text } from '../basics/Text';
import { Touchable } from '../basics/Touchable';
import { useColor } from '../basics/useColor';
import type { DestinationMapProps } from './DestinationMap';

/** Labels on a drawing must not cover it, however large the texts beside it are. */
const SMALL = { maxFontSizeMultiplier: 1.3 };

/** Where there is no map to draw, the place stands on its lines of latitude and longitude. */
export function DestinationSketch({ destination, pinColor }: DestinationMapProps) {
  const line = useColor('inputBorder');
  const { lat, lng } = destination;

  function openMap() {
    void Linking.openURL(`https://www.google.com/maps/search/?api=1&query=${lat},${lng}`);
  }
  return (
    <Column fill background="inputBackground" center>
      <Svg width="100%" height="100%" style={{ position: 'absolute' }}>
        {[10, 30, 50, 70, 90].map((place) => (
          <Line
            key={`x${place}`}
            x1={`${place}%`}
            x2={`${place}%`}
            y1="0"
            y2="100%"
            stroke={tint(line, '40')}
          />
        ))}
        {[14, 50, 86].map((place) => (
          <Line
            key={`y${place}`}
            y1={`${place}%`}
            y2={`${place}%`}
            x1="0"
            x2="100%"
            stroke={tint(line, '40')}
          />
        ))}
        <Circle cx="50%" cy="50%" r="44" fill={tint(pinColor, '26')} />
        <Circle cx="50%" cy="50%" r="5" fill={pinColor} />
      </Svg>
      <View style={{ marginBottom: 38 }}>
        <Icon name="location" size={44} color={tint(pinColor, 'FF')} />
      </View>
      <Text
        size="tiny"
        color="textSecondary"
        {...SMALL}
        style={{ position: 'absolute', left: 10, top: '52%' }}
      >
        {formatLatitude(lat)}
      </Text>
      <Text
        size="tiny"
        color="textSecondary"
        {...SMALL}
        style={{ position: 'absolute', top: 8, left: '52%' }}
      >
        {formatLongitude(lng)}
      </Text>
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
    </Column>
  );
}
