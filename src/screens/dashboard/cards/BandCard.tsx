import type { ReactNode } from 'react';

import { Column, Disc, Row } from '@/components/basics/Box';
import { Text } from '@/components/basics/Text';
import { useColor, useStatusInk, type ColorValue } from '@/components/basics/useColor';
import { useTextRoom } from '@/components/basics/useTextRoom';
import { tint } from '@/theme/tint';

interface BandCardProps {
  /** The color of the band across the top. */
  color: ColorValue;
  /** What the card is about; shown in capitals. */
  label: string;
  /** At the end of the band, such as a unit's status. */
  state?: string | null;
  /** Limits the size of the label, for cards that take room from others. */
  maxFontSizeMultiplier?: number;
  children?: ReactNode;
}

/** A card whose colored band says what it is about. */
export function BandCard({ color, label, state, maxFontSizeMultiplier, children }: BandCardProps) {
  const band = useColor(color);
  const ink = useStatusInk(band);
  const labelRoom = useTextRoom(90);
  return (
    <Column background="surface" border radius="lg" style={{ overflow: 'hidden' }}>
      <Row
        gap="sm"
        padX="md"
        padY="sm"
        background={tint(band, '1A')}
        style={{ borderBottomWidth: 1, borderBottomColor: tint(band, '33') }}
      >
        <Disc size={8} background={ink} />
        <Row wrap fill style={{ columnGap: 8 }}>
          <Text
            capitals
            size="note"
            weight="bold"
            color={ink}
            maxFontSizeMultiplier={maxFontSizeMultiplier}
            style={labelRoom}
          >
            {label}
          </Text>
          {state && (
            <Text shrink size="note" weight="bold" color={ink}>
              {state}
            </Text>
          )}
        </Row>
      </Row>
      {children}
    </Column>
  );
}
