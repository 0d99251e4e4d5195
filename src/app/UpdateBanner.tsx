import { useEffect, useState } from 'react';
import { Animated, StyleSheet } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { Row } from '../components/basics/Box';
import { Icon } from '../components/basics/Icon';
import { IconButton } from '../components/basics/IconButton';
import { Text } from '../components/basics/Text';
import { useTextRoom } from '../components/basics/useTextRoom';
import { Touchable } from '../components/basics/Touchable';
import { reloadApp } from '../services/device/appUpdates';
import { radii, spacing } from '../theme/tokens';
import { useUpdateOffer } from './useUpdateOffer';

const ABOVE = -120;

/** Offers a newer version of the app, above the screens. */
export function UpdateBanner() {
  const { isOpen, dismiss } = useUpdateOffer();
  return isOpen && <Offer onDismiss={dismiss} />;
}

function Offer({ onDismiss }: { onDismiss: () => void }) {
  const insets = useSafeAreaInsets();
  const [isApplying, setApplying] = useState(false);
  const [offset] = useState(() => new Animated.Value(ABOVE));
  useEffect(() => {
    Animated.spring(offset, { toValue: 0, tension: 60, friction: 10, useNativeDriver: true }).start();
  }, [offset]);

  function close() {
    Animated.timing(offset, { toValue: ABOVE, duration: 250, useNativeDriver: true }).start(onDismiss);
  }

  async function apply() {
    setApplying(true);
    await reloadApp().catch(() => setApplying(false));
  }

  return (
    <Animated.View
      role="alert"
      // Touches beside the card go through: on a tablet the header's buttons lie there.
      pointerEvents="box-none"
      style={[styles.place, { top: insets.top + spacing.sm, transform: [{ translateY: offset }] }]}
    >
      <Row wrap background="surface" border style={styles.card}>
        <Icon name="arrow-up-circle" size={24} color="primary" />
        <Text size="label" weight="medium" style={useTextRoom(105)}>
          Update available
        </Text>
        <ApplyButton isApplying={isApplying} onPress={apply} />
        <IconButton icon="close" label="Close" color="textQuiet" onPress={close} />
      </Row>
    </Animated.View>
  );
}

function ApplyButton({ isApplying, onPress }: { isApplying: boolean; onPress: () => void }) {
  return (
    <Touchable disabled={isApplying} disabledOpacity={0.6} onPress={onPress}>
      <Row background="primary" padY="sm" radius="sm" padX={12}>
        <Text size="label" weight="semiBold" color="primaryContrast">
          {isApplying ? 'Applying…' : 'Update Now'}
        </Text>
      </Row>
    </Touchable>
  );
}

const styles = StyleSheet.create({
  place: { position: 'absolute', left: spacing.lg, right: spacing.lg, zIndex: 20, alignItems: 'center' },
  card: {
    width: '100%',
    maxWidth: 480,
    gap: spacing.sm,
    paddingLeft: spacing.md,
    paddingVertical: spacing.xs,
    borderRadius: radii.lg,
    boxShadow: '0 6px 20px rgba(0, 0, 0, 0.25)',
  },
});
