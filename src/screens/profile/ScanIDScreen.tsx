import { useState } from 'react';
import { StyleSheet, useWindowDimensions } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { fetchScannedPerson, type ScannedPerson } from '../../api/digitalId';
import { Column, Row } from '../../components/basics/Box';
import { Button } from '../../components/basics/Button';
import { IconButton } from '../../components/basics/IconButton';
import { Text } from '../../components/basics/Text';
import { CameraAccessNotice } from '../../components/codes/CameraAccessNotice';
import { CodeCamera, ScanFrame } from '../../components/codes/CodeCamera';
import { useCameraAccess } from '../../components/codes/useCameraAccess';
import { Screen } from '../../components/screen/Screen';
import { ScreenHeader } from '../../components/screen/ScreenHeader';
import { LoadingState } from '../../components/states/LoadingState';
import { useAuth } from '../../contexts/session/AuthProvider';
import { readDigitalId } from '../../lib/digitalId';
import type { ScreenProps } from '../../lib/navigation/routes';
import { formatErrorForUser, messageOf } from '../../lib/text/errorText';
import { showAlert } from '../../services/alert';
import { colors, spacing } from '../../theme/tokens';
import { ConfirmConnection } from './ConfirmConnection';
import type { ProfileRoutes } from './routes';

/** Reads a colleague's card, and asks them to connect. */
export function ScanIDScreen({ navigation }: ScreenProps<ProfileRoutes, 'ScanID'>) {
  const ownId = useAuth().user?.userId;
  const access = useCameraAccess();
  const [person, setPerson] = useState<ScannedPerson | null>(null);
  const leave = () => navigation.goBack();

  async function read(code: string): Promise<void> {
    const card = readDigitalId(code);
    if ('fault' in card && card.fault === 'type') {
      return tell('Invalid QR Code', "This doesn't appear to be a valid Halvoric ID.");
    }
    if ('uid' in card && card.uid === ownId) return tell('Oops!', "You can't connect with yourself.");
    try {
      if ('fault' in card) throw new Error(`The card's ${card.fault} is wrong`);
      setPerson(await fetchScannedPerson(card.uid));
    } catch (error) {
      console.warn('[ScanID] Error processing scan:', messageOf(error));
      await tell('Scan Error', formatErrorForUser(error, 'Unable to read this ID. Please try again.'));
    }
  }

  if (person) return <ConfirmConnection person={person} onCancel={() => setPerson(null)} onSent={leave} />;
  if (access.isGranted) return <ScanView onCode={read} onLeave={leave} />;
  return (
    <Screen header={<ScreenHeader title="Scan ID" onBack={leave} />}>
      {access.isGranted === null ? (
        <LoadingState label="Opening the camera" />
      ) : (
        <>
          <CameraAccessNotice
            access={access}
            reason="To scan other providers' digital IDs, we need access to your camera."
          />
          <Button kind="plain" label="Cancel" onPress={leave} />
        </>
      )}
    </Screen>
  );
}

interface ScanViewProps {
  onCode: (code: string) => Promise<void>;
  onLeave: () => void;
}

function ScanView({ onCode, onLeave }: ScanViewProps) {
  const insets = useSafeAreaInsets();
  const { width, height, fontScale } = useWindowDimensions();
  const [isBusy, setBusy] = useState(false);

  async function read(code: string) {
    setBusy(true);
    await onCode(code);
    setBusy(false);
  }

  return (
    <CodeCamera onCode={read}>
      <Column
        fill
        justify="between"
        pad="md"
        style={{
          paddingTop: insets.top + spacing.sm,
          paddingBottom: insets.bottom + spacing.md,
          backgroundColor: '#00000073',
        }}
      >
        <Row gap="sm">
          <IconButton icon="close" label="Close" color={colors.white} onPress={onLeave} />
          <Text size="title" weight="semiBold" color={colors.white} heading={1}>
            Scan ID
          </Text>
        </Row>
        <Column align="center">
          <ScanFrame size={Math.min(width - 80, (height * 0.45) / fontScale, 420)} />
        </Column>
        <Column gap="sm" maxWidth={480}>
          <Text weight="semiBold" color={colors.white} align="center">
            Position the QR code within the frame
          </Text>
          <Text size="label" color={colors.white} align="center">
            {"Scan another provider's Digital ID to send a connection request"}
          </Text>
          <Button kind="secondary" label="Cancel" onPress={onLeave} />
        </Column>
      </Column>
      {isBusy && (
        <Column center background="background" style={[StyleSheet.absoluteFill, { opacity: 0.85 }]}>
          <LoadingState label="Processing..." />
        </Column>
      )}
    </CodeCamera>
  );
}

/** Until it was read: the camera would tell of the same code again at once. */
function tell(title: string, message: string): Promise<void> {
  return new Promise((resolve) => showAlert(title, message, [{ text: 'OK', onPress: () => resolve() }]));
}
