import { View } from 'react-native';
import Svg from 'react-native-svg';

import { Column } from '../basics/Box';
import { Icon } from '../basics/Icon';
import { Text } from '../basics/Text';
import type { CheckInPinsProps } from './CheckInPins';
import { closeViewOf, viewOfBoth } from './checkInView';
import { GridLines, OpenMapLink, SMALL } from './sketchParts';

const PIN_SIZE = 36;

/** Takes the place of a map that can't be drawn. It shows how the check-in and the check-out lie to each other. */
export function CheckInSketch({ pins, focused }: CheckInPinsProps) {
  const near = pins.find(({ id }) => id === focused);
  const { center, latSpan, lngSpan } = near
    ? closeViewOf(near.position)
    : viewOfBoth(pins[0]!.position, pins[1]?.position ?? null);
  return (
    <Column fill background="inputBackground" style={{ overflow: 'hidden' }}>
      <Svg width="100%" height="100%" style={{ position: 'absolute' }}>
        <GridLines />
      </Svg>
      {pins.map(({ id, title, color, position }) => (
        <View
          key={id}
          accessible
          accessibilityLabel={title}
          style={{
            position: 'absolute',
            left: `${50 + ((position.lng - center.lng) / lngSpan) * 100}%`,
            top: `${50 - ((position.lat - center.lat) / latSpan) * 100}%`,
            alignItems: 'center',
            width: 120,
            marginLeft: -60,
            marginTop: -PIN_SIZE,
            // The check-in and the check-out are often in the same place. The selected one lies on top.
            zIndex: id === focused ? 1 : 0,
          }}
        >
          <Icon name="location" size={PIN_SIZE} color={color} />
          {id === focused && (
            <Text size="caption" weight="semiBold" {...SMALL}>
              {title}
            </Text>
          )}
        </View>
      ))}
      <OpenMapLink place={(near ?? pins[0]!).position} />
    </Column>
  );
}
