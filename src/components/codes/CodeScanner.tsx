import { useState } from 'react';
import { StyleSheet, useWindowDimensions } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { colors, spacing } from '@/theme/tokens';

import { Column, Row } from '../basics/Box';
import { Button } from '../basics/Button';
import { IconButton } from '../basics/IconButton';
import { Text } from '../basics/Text';
import { Screen } from '../screen/Screen';
import { ScreenHeader } from '../screen/ScreenHeader';
import { LoadingState } from '../states/LoadingState';

import { CameraAccessNotice } from './CameraAccessNotice';
import { CodeCamera, ScanFrame, type CodeKind } from './CodeCamera';
import { ScanLine } from './ScanLine';
import { useCameraAccess } from './useCameraAccess';

interface CodeScannerProps {
  kind?: CodeKind;
  title: string;
  /** Tells users who haven't allowed the camera yet what it is needed for. */
  reason: string;
  instruction: string;
  /** More about the scan: what it is for, or how to hold the code. */
  note?: string;
  /** Shown while a code is being processed. */
  busyLabel?: string;
  /** Scanning a code changes nothing yet, so the user may close the scanner while a slow network answers. */
  isOnlyLookingUp?: boolean;
  /** Called with the text of a code. The next code is read once the returned promise has settled. */
  onCode: (code: string) => unknown;
  onClose: () => void;
}

/** A whole screen that reads a code. */
export function CodeScanner({ reason, ...scan }: CodeScannerProps) {
  const access = useCameraAccess();
  if (access.isGranted) return <ScanView {...scan} />;
  return (
    <Screen header={<ScreenHeader title={scan.title} onClose={scan.onClose} />}>
      {access.isGranted === null ? (
        <LoadingState label="Opening the camera" />
      ) : (
        <>
          <CameraAccessNotice access={access} reason={reason} />
          <Button kind="plain" label="Cancel" onPress={scan.onClose} />
        </>
      )}
    </Screen>
  );
}

/** The height of the wide code on an identity card, in proportion to its width. */
const CARD_CODE_HEIGHT = 0.35;

function ScanView({
  kind = 'qr',
  title,
  instruction,
  note,
  busyLabel = 'Processing...',
  isOnlyLookingUp = false,
  onCode,
  onClose,
}: Omit<CodeScannerProps, 'reason'>) {
  const insets = useSafeAreaInsets();
  const { width, height, fontScale } = useWindowDimensions();
  const [isBusy, setBusy] = useState(false);
  const [isLit, setLit] = useState(false);
  const isCard = kind === 'pdf417';

  async function read(code: string) {
    setBusy(true);
    await onCode(code);
    setBusy(false);
  }

  return (
    <CodeCamera kind={kind} torch={isLit} onCode={read}>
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
          <IconButton icon="close" label="Close" color={colors.white} onPress={onClose} />
          <Text fill size="title" weight="semiBold" color={colors.white} heading={1}>
            {title}
          </Text>
        </Row>
        {isCard ? (
          <Column align="center" gap="lg">
            <CardFrame width={Math.min(width - 80, height, 560)} />
            <Button
              kind="secondary"
              icon={isLit ? 'flash' : 'flash-off'}
              label={isLit ? 'Flash On' : 'Flash'}
              onPress={() => setLit(!isLit)}
            />
          </Column>
        ) : (
          <Column align="center">
            <ScanFrame size={Math.min(width - 80, (height * 0.45) / fontScale, 420)} />
          </Column>
        )}
        <Column gap="sm" maxWidth={480}>
          <Text weight="semiBold" color={colors.white} align="center">
            {instruction}
          </Text>
          {note && (
            <Text size="label" color={colors.white} align="center">
              {note}
            </Text>
          )}
          {/* A phone on its side has no room for this button besides the one for the light. */}
          {(!isCard || height > 480) && (
            <Column style={{ opacity: isBusy ? 0 : 1 }}>
              <Button kind="secondary" label="Cancel" onPress={onClose} />
            </Column>
          )}
        </Column>
      </Column>
      {isBusy && (
        <Column
          background="background"
          pad="md"
          style={[StyleSheet.absoluteFill, { opacity: 0.85, paddingBottom: insets.bottom + spacing.md }]}
        >
          <LoadingState label={busyLabel} />
          {isOnlyLookingUp && (
            <Column maxWidth={480}>
              <Button kind="secondary" label="Stop waiting" onPress={onClose} />
            </Column>
          )}
        </Column>
      )}
    </CodeCamera>
  );
}

function CardFrame({ width }: { width: number }) {
  const height = Math.round(width * CARD_CODE_HEIGHT);
  return (
    <ScanFrame size={width} height={height}>
      <ScanLine height={height} />
    </ScanFrame>
  );
}
