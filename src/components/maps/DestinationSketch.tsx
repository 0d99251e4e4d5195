import { View, type ViewStyle } from 'react-native';
import Svg, { Circle } from 'react-native-svg';

import { formatLatitude, formatLongitude, type Coordinates } from '@/lib/places/coordinates';
import { tint } from '@/theme/tint';

import { Column } from '../basics/Box';
import { Icon } from '../basics/Icon';
import { Text } from '../basics/Text';
import { GridLines, OpenMapLink, SMALL } from './sketchParts';

interface DestinationSketchProps {
  destination: Coordinates;
  pinColor: string;
}

/** Where there is no map to draw, the place stands on its lines of latitude and longitude. */
export function DestinationSketch({ destination, pinColor }: DestinationSketchProps) {
  const { lat, lng } = destination;
  return (
    <Column fill background="inputBackground" center>
      <Svg width="100%" height="100%" style={{ position: 'absolute' }}>
        <GridLines />
        <Circle cx="50%" cy="50%" r="44" fill={tint(pinColor, '26')} />
        <Circle cx="50%" cy="50%" r="5" fill={pinColor} />
      </Svg>
      <View style={{ marginBottom: 38 }}>
        <Icon name="location" size={44} color={tint(pinColor, 'FF')} />
      </View>
      <Degrees text={formatLatitude(lat)} place={{ left: 10, top: '52%' }} />
      <Degrees text={formatLongitude(lng)} place={{ top: 8, left: '52%' }} />
      <OpenMapLink place={destination} />
    </Column>
  );
}

const Degrees = ({ text, place }: { text: string; place: ViewStyle }) => (
  <Text size="tiny" color="textSecondary" {...SMALL} style={[{ position: 'absolute' }, place]}>
    {text}
  </Text>
);
