import { useRef, useState } from 'react';
import { Animated, useWindowDimensions, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { Column, Row } from '@/components/basics/Box';
import { useColor } from '@/components/basics/useColor';
import { useOnboarding } from '@/contexts/session/OnboardingProvider';
import { colors, spacing } from '@/theme/tokens';

import { BiometricPermissionScreen } from './BiometricPermissionScreen';
import { LocationPermissionScreen } from './LocationPermissionScreen';
import { NotificationPermissionScreen } from './NotificationPermissionScreen';

const SLIDE_MS = 300;
const STEPS = ['notifications', 'location', 'biometric'] as const;
type Step = (typeof STEPS)[number];

/** The steps of the first run. They end by marking onboarding complete. */
export function OnboardingFlow({ onComplete }: { onComplete: () => void }) {
  const { biometric, enableBiometric, completeOnboarding } = useOnboarding();
  const { width } = useWindowDimensions();
  const [step, setStep] = useState<Step>('notifications');
  const [offset] = useState(() => new Animated.Value(0));
  const stepsLeft = useRef(new Set<Step>());

  /** A second tap, or an answer that comes after "Not now", must not skip the next step. */
  function leave(from: Step, move: () => void) {
    if (stepsLeft.current.has(from)) return;
    stepsLeft.current.add(from);
    move();
  }

  function show(next: Step) {
    slide(-width, () => {
      setStep(next);
      offset.setValue(width);
      slide(0);
    });
  }

  function slide(toValue: number, onEnd?: () => void) {
    Animated.timing(offset, { toValue, duration: SLIDE_MS, useNativeDriver: true }).start(onEnd);
  }

  async function finish(withBiometric: boolean) {
    if (withBiometric) await enableBiometric();
    await completeOnboarding();
    onComplete();
  }

  const leaveNotifications = () => leave('notifications', () => show('location'));
  const leaveLocation = () =>
    leave('location', () => (biometric.isAvailable ? show('biometric') : void finish(false)));
  const leaveBiometric = (enabled: boolean) => leave('biometric', () => void finish(enabled));

  return (
    <Column fill background="background" style={{ overflow: 'hidden' }}>
      <Animated.View style={{ flex: 1, transform: [{ translateX: offset }] }}>
        {step === 'notifications' && (
          <NotificationPermissionScreen onContinue={leaveNotifications} onSkip={leaveNotifications} />
        )}
        {step === 'location' && <LocationPermissionScreen onContinue={leaveLocation} />}
        {step === 'biometric' && (
          <BiometricPermissionScreen onContinue={leaveBiometric} onSkip={() => leaveBiometric(false)} />
        )}
      </Animated.View>
      <ProgressDots count={biometric.isAvailable ? 3 : 2} current={STEPS.indexOf(step)} />
    </Column>
  );
}

function ProgressDots({ count, current }: { count: number; current: number }) {
  const insets = useSafeAreaInsets();
  const divider = useColor('divider');
  return (
    <Row
      gap="sm"
      justify="center"
      role="img"
      aria-label={`Step ${current + 1} of ${count}`}
      style={{ marginBottom: Math.max(insets.bottom + spacing.lg, 50) }}
    >
      {Array.from({ length: count }, (_, index) => (
        <View
          key={index}
          style={{
            width: index === current ? 24 : 8,
            height: 8,
            borderRadius: 4,
            backgroundColor: index === current ? colors.hvRed : divider,
          }}
        />
      ))}
    </Row>
  );
}
