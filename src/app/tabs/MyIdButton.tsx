import { useRef, useState } from 'react';
import { useWindowDimensions, type View } from 'react-native';

import { Row } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import type { ButtonLayout } from '@/components/overlays/ButtonReveal';
import { DigitalIDModal } from '@/screens/profile/DigitalIDModal';
import { colors } from '@/theme/tokens';

/** In a narrower window the button shows only its icon, so that the header's title has room. */
const ROOM_FOR_WORDS = 340;

/** Opens the signed-in person's digital ID, which grows out of this button. */
export function MyIdButton() {
  const button = useRef<View>(null);
  const { width, fontScale } = useWindowDimensions();
  const [place, setPlace] = useState<ButtonLayout | null>(null);
  function open() {
    button.current?.measureInWindow((x, y, width, height) => setPlace({ x, y, width, height }));
  }
  return (
    <>
      <Touchable ref={button} accessibilityLabel="My ID" onPress={open}>
        <Row gap={6} padX={12} background={colors.hvRed} style={{ minHeight: 38, borderRadius: 99 }}>
          <Icon name="qr-code" size={16} color={colors.white} />
          {width / fontScale > ROOM_FOR_WORDS && (
            <Text size="label" weight="semiBold" color={colors.white} maxFontSizeMultiplier={1.3}>
              My ID
            </Text>
          )}
        </Row>
      </Touchable>
      <DigitalIDModal
        visible={place !== null}
        buttonLayout={place ?? undefined}
        onClose={() => setPlace(null)}
      />
    </>
  );
}
