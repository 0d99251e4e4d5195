import { useIsFocused } from '@react-navigation/native';

import { Column, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { IconText } from '@/components/basics/IconText';
import { IconButton } from '@/components/basics/IconButton';
import { Text } from '@/components/basics/Text';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { Screen } from '@/components/screen/Screen';
import { LoadingState } from '@/components/states/LoadingState';
import { Notice } from '@/components/states/Notice';
import { useScreenInsets } from '@/contexts/shell/useScreenInsets';
import { getBiometricDisplayName, getBiometricIconName } from '@/lib/biometricType';
import type { ScreenProps } from '@/lib/navigation/routes';
import { navigationRef } from '@/services/navigation';
import { colors, spacing } from '@/theme/tokens';

import { IDCard } from './IDCard';
import type { ProfileRoutes } from './routes';
import { useIdentityGate } from './useIdentityGate';

interface DigitalIDScreenProps extends Partial<ScreenProps<ProfileRoutes, 'DigitalID'>> {
  /** Closes the overlay in which the header's button opens the card. */
  onClose?: () => void;
}

/** The card that shows colleagues, check-in stations and clients who the user is. */
export function DigitalIDScreen({ onClose }: DigitalIDScreenProps) {
  return onClose ? (
    <GuardedCard isInFront isOverlay onLeave={onClose} />
  ) : (
    <CardAsScreen onLeave={() => navigationRef.goBack()} />
  );
}

function CardAsScreen({ onLeave }: { onLeave: () => void }) {
  return <GuardedCard isInFront={useIsFocused()} isOverlay={false} onLeave={onLeave} />;
}

interface GuardedCardProps {
  isInFront: boolean;
  isOverlay: boolean;
  onLeave: () => void;
}

function GuardedCard({ isInFront, isOverlay, onLeave }: GuardedCardProps) {
  const gate = useIdentityGate(isInFront, onLeave);
  const guard = getBiometricDisplayName(gate.kind);
  const isOpen = gate.state === 'unlocked';
  function scan() {
    // The overlay would cover the scanner.
    if (isOverlay) onLeave();
    navigationRef.navigate('ScanID');
  }
  return (
    <Screen
      maxWidth={FRAME_WIDTHS.wide}
      header={<CardHeader {...{ isOverlay, onLeave, isVerified: isOpen }} onScan={scan} />}
    >
      {gate.state === 'checking' && <LoadingState label="Checking security..." />}
      {gate.state === 'locked' && (
        <Notice
          icon={getBiometricIconName(gate.kind)}
          color={colors.hvRed}
          title="Authentication Required"
          message={`Use ${guard} to access your Digital ID`}
        >
          <Button
            label="Authenticate"
            icon={getBiometricIconName(gate.kind)}
            busy={gate.isAuthenticating}
            onPress={gate.authenticate}
          />
        </Notice>
      )}
      {isOpen && <IDCard guard={guard} onScan={scan} />}
    </Screen>
  );
}

interface CardHeaderProps {
  isOverlay: boolean;
  isVerified: boolean;
  onLeave: () => void;
  onScan: () => void;
}

function CardHeader({ isOverlay, isVerified, onLeave, onScan }: CardHeaderProps) {
  const insets = useScreenInsets();
  const white = colors.white;
  return (
    <Row
      gap="sm"
      background={colors.hvRed}
      style={{
        paddingTop: insets.top + spacing.sm,
        paddingBottom: spacing.sm,
        paddingLeft: insets.left + spacing.sm,
        paddingRight: insets.right + spacing.sm,
      }}
    >
      {isOverlay ? (
        <Column style={{ width: 48 }} />
      ) : (
        <IconButton icon="chevron-back" label="Back" color={white} onPress={onLeave} />
      )}
      <Column fill align="center">
        <Text size="title" weight="bold" color={white} heading={1} maxFontSizeMultiplier={1.5}>
          Digital ID
        </Text>
        {isVerified && (
          <IconText icon="shield-checkmark" size="caption" weight="semiBold" color={white}>
            Verified
          </IconText>
        )}
      </Column>
      {isOverlay ? (
        <IconButton icon="close" label="Close" color={white} onPress={onLeave} />
      ) : (
        <IconButton icon="scan" label="Scan an ID" color={white} onPress={onScan} />
      )}
    </Row>
  );
}
