import { StyleSheet } from 'react-native';

import { colors } from '@/theme/tokens';

import { Column, Row } from '../basics/Box';
import { Icon } from '../basics/Icon';
import { Text } from '../basics/Text';

/** Shown over a map without a pin. */
export const LocationNotSet = () => (
  <Column center pointerEvents="none" style={StyleSheet.absoluteFill}>
    <MapNote text="Location not set" />
  </Column>
);

export const MapNote = ({ text }: { text: string }) => (
  <Row gap="sm" padX={14} padY="xs" style={{ borderRadius: 20, backgroundColor: '#000000B8' }}>
    <Icon name="location-outline" size={16} color={colors.white} />
    <Text shrink size="note" weight="medium" color={colors.white} maxFontSizeMultiplier={1.3}>
      {text}
    </Text>
  </Row>
);
