/*
 * Puts a bar above the screens during impersonation and shifts the safe area to suit. The bar
 * fills the top inset itself, so the screens below it get a top inset of 0, while `DeviceInsets`
 * still carries the unchanged insets. Pressing Exit calls `stopImpersonation`, and the bar goes
 * once `isImpersonating` is false.
 */
import type { ReactNode } from 'react';
import { Animated } from 'react-native';
import { SafeAreaInsetsContext, useSafeAreaInsets } from 'react-native-safe-area-context';

import { useImpersonation } from '@/contexts/session/ImpersonationProvider';
import { colors, radii } from '@/theme/tokens';

import { Column, Row } from '../basics/Box';
import { Icon } from '../basics/Icon';
import { usePulse } from '../states/usePulse';
import { Text } from '../basics/Text';
import { Touchable } from '../basics/Touchable';
import { DeviceInsets } from './Layer';

const PULSE_MS = 800;

/**
 * While an administrator sees the app as somebody else, a red bar says so and offers the way back. The screens move down for
 * the bar, so that it covers no header.
 */
export function ImpersonationBanner({ children }: { children: ReactNode }) {
  const { isImpersonating } = useImpersonation();
  const insets = useSafeAreaInsets();
  // The wrappers around the children are the same with and without the bar, so the screens keep
  // their state when it comes or goes. With a top inset of 47, the bar pads 47 and the screens 0.
  return (
    <Column fill>
      {isImpersonating && <Banner />}
      <DeviceInsets value={insets}>
        <SafeAreaInsetsContext.Provider value={isImpersonating ? { ...insets, top: 0 } : insets}>
          <Column fill>{children}</Column>
        </SafeAreaInsetsContext.Provider>
      </DeviceInsets>
    </Column>
  );
}

function Banner() {
  // The bar is rendered outside the provider that sets the top to 0, so it reads the real inset
  // here.
  const insets = useSafeAreaInsets();
  const { impersonatedUserName, impersonatedUserLevel, stopImpersonation } = useImpersonation();
  // Compared with null, so that a level of 0 is still shown.
  const level = impersonatedUserLevel === null ? '' : ` (Level ${impersonatedUserLevel})`;
  return (
    <Row gap="sm" padX="md" background="#D32F2F" style={{ paddingTop: insets.top }}>
      <PulsingDot />
      <Text fill size="note" weight="semiBold" color={colors.white} numberOfLines={1}>
        Viewing as {impersonatedUserName || 'Unknown'}
        {level}
      </Text>
      <Touchable accessibilityLabel="Exit impersonation" onPress={() => void stopImpersonation()}>
        <Row gap={6} padY={6} padX="sm" background="#00000040" style={{ borderRadius: radii.sm }}>
          <Icon name="close-circle" size={18} color={colors.white} />
          <Text size="note" weight="semiBold" color={colors.white}>
            Exit
          </Text>
        </Row>
      </Touchable>
    </Row>
  );
}

function PulsingDot() {
  const opacity = usePulse(1, 0.3, PULSE_MS);
  return (
    <Animated.View style={{ width: 8, height: 8, borderRadius: 4, backgroundColor: colors.white, opacity }} />
  );
}
