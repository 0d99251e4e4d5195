import { StyleSheet, View } from 'react-native';

import { Disc, Row } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { useColor } from '@/components/basics/useColor';
import { useOnboarding } from '@/contexts/session/OnboardingProvider';
import { tint } from '@/theme/tint';
import { colors } from '@/theme/tokens';

import { PermissionButtons } from './PermissionButtons';
import { PictureCircle } from './PictureCircle';
import { StepFrame } from './StepFrame';

export function LocationPermissionScreen({ onContinue }: { onContinue: () => void }) {
  const { permissions, requestLocationPermission } = useOnboarding();
  return (
    <StepFrame
      picture={<PinOnMap />}
      title={'Enable location for\non-shift safety'}
      text={
        <>
          Enable location to support on-shift coordination and safety. Location tracking is{' '}
          <Text size="action" weight="semiBold">
            only active while you&apos;re checked into a shift
          </Text>
          . If you set an arrival reminder, your phone also detects your arrival.
        </>
      }
      buttons={
        <PermissionButtons
          state={permissions.location}
          askLabel="Continue"
          grantedLabel="Location Enabled"
          ask={requestLocationPermission}
          onContinue={onContinue}
        />
      }
    >
      <Row gap="sm" padX="md" padY="sm" background="surface" border style={{ borderRadius: 24 }}>
        <Icon name="time-outline" color="iconSecondary" />
        <Text shrink size="label" color="textSecondary">
          Tracking stops when you check out
        </Text>
      </Row>
    </StepFrame>
  );
}

function PinOnMap() {
  return (
    <PictureCircle badge={{ icon: 'shield-checkmark', color: colors.selectedGreen }}>
      <MapGrid />
      <Ring size={140} opacity="26" />
      <Ring size={100} opacity="4D" />
      <Disc size={72} background={tint(colors.hvRed, '40')}>
        <Disc size={48} background={colors.hvRed}>
          <Icon name="location" size={28} color={colors.white} />
        </Disc>
      </Disc>
    </PictureCircle>
  );
}

function MapGrid() {
  const line = { position: 'absolute', backgroundColor: useColor('divider') } as const;
  return (
    <View style={StyleSheet.absoluteFill}>
      <View style={[line, { top: '33.3%', width: '100%', height: 1 }]} />
      <View style={[line, { top: '66.6%', width: '100%', height: 1 }]} />
      <View style={[line, { left: '33.3%', height: '100%', width: 1 }]} />
      <View style={[line, { left: '66.6%', height: '100%', width: 1 }]} />
    </View>
  );
}

function Ring({ size, opacity }: { size: number; opacity: string }) {
  return (
    <Disc size={size} border={tint(colors.hvRed, opacity)} style={{ position: 'absolute', borderWidth: 2 }} />
  );
}
