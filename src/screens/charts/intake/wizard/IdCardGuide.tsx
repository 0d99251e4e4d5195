/*
 * Draws a small ID card with a barcode out of plain views, and tells the user below it to point
 * the camera at the back of the card.
 */
import { View } from 'react-native';

import { Column, Row } from '@/components/basics/Box';
import { Card } from '@/components/basics/Card';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';

/**
 * Fixed colors, so the drawn card doesn't follow the theme tokens.
 */
const CARD = '#1E3A5F';
const LINES = '#C9D6E6';
/** The widths of the bars in the barcode. */
const BARS = [2, 1, 3, 1, 2, 1, 1, 3, 2];

/** Shows which side of the card the camera wants. */
export function IdCardGuide() {
  // The drawing is hidden from screen readers, as the sentence below says the same. The bars take
  // 16, their eight gaps 16 and the padding 6, so 38 in all; beside the 26 wide line this fits the
  // 76 left inside the card.
  return (
    <Card align="center" gap="xs">
      <Row
        justify="between"
        padX={8}
        background={CARD}
        radius="sm"
        aria-hidden
        style={{ width: 92, height: 56 }}
      >
        <Column gap={6}>
          <View style={{ width: 26, height: 4, backgroundColor: LINES }} />
          <View style={{ width: 18, height: 4, backgroundColor: LINES }} />
        </Column>
        <Row gap={2} background="#FFFFFF" padX={3} style={{ height: 32 }}>
          {BARS.map((width, index) => (
            <View key={index} style={{ width, height: 26, backgroundColor: '#000000' }} />
          ))}
        </Row>
      </Row>
      <Icon name="arrow-up" size={18} color="iconSecondary" />
      <Text size="label" align="center" color="textSecondary">
        {'Point camera at the barcode on the '}
        <Text size="label" weight="bold">
          back
        </Text>
        {' of the ID'}
      </Text>
    </Card>
  );
}
