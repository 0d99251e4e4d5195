import { useState } from 'react';

import { parseHandoffQR } from '@/api/charts/rules/handOffCode';
import { Column } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import type { IconName } from '@/components/basics/Icon';
import { IconDisc } from '@/components/basics/IconDisc';
import { Text } from '@/components/basics/Text';
import { TouchableCard } from '@/components/basics/TouchableCard';
import type { ColorValue } from '@/components/basics/useColor';
import { CodeScanner } from '@/components/codes/CodeScanner';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { Notice } from '@/components/states/Notice';
import type { ScreenProps } from '@/lib/navigation/routes';
import { formatDateTime24 } from '@/lib/time/time24';
import { OriginalColors } from '@/theme/AppSettings';
import { colors, spacing } from '@/theme/tokens';
import type { ChartRoutes } from '@/screens/charts/routes';

import { IncomingUnits } from './IncomingUnits';
import { useReceivePatient } from './useReceivePatient';

type Mode = 'choose' | 'scan' | 'browse';

/** A tent takes over the patient whom a unit brings. The screen is dark in both themes. */
export function ReceiveFromUnitScreen(props: ScreenProps<ChartRoutes, 'ReceiveFromUnit'>) {
  return (
    <OriginalColors mode="dark">
      <Receive {...props} />
    </OriginalColors>
  );
}

function Receive({ route, navigation }: ScreenProps<ChartRoutes, 'ReceiveFromUnit'>) {
  const { eventId, facilityName } = route.params ?? {};
  const [mode, setMode] = useState<Mode>('choose');
  const { receive, isReceiving, waiting, isFromBefore, tryAgain, giveUp } = useReceivePatient({
    eventId,
    facilityName,
    open: (chartId) => navigation.replace('ChartDetail', { chartId }),
    browse: mode === 'scan' && eventId ? () => setMode('browse') : undefined,
  });

  if (mode === 'scan' && !waiting) {
    return (
      <CodeScanner
        title="Receive from Unit"
        reason="Camera access is required to scan."
        instruction="Line up the unit's patient transfer QR code inside the frame"
        busyLabel="Receiving patient…"
        onCode={(text) => {
          const patient = parseHandoffQR(text);
          return patient && receive(patient);
        }}
        onClose={navigation.goBack}
      />
    );
  }
  return (
    <Screen
      scroll={mode !== 'browse' || waiting !== null}
      header={<ScreenHeader title="Receive from Unit" onClose={navigation.goBack} />}
    >
      {waiting ? (
        <Notice
          icon={isFromBefore ? 'time-outline' : 'cloud-offline-outline'}
          color="alert"
          title={isFromBefore ? 'Was this patient received?' : 'Patient not received yet'}
          message={
            isFromBefore
              ? `You tried to receive them on ${formatDateTime24(waiting.since)}${waiting.facilityName ? ` at ${waiting.facilityName}` : ''}, but the server couldn't be reached.`
              : "Can't reach the server. Keep this screen open: the patient will be received once you reconnect."
          }
        >
          {waiting.patient.mrn && (
            <Text size="heading" weight="bold" align="center">
              {waiting.patient.mrn}
            </Text>
          )}
          <Button
            label={isFromBefore ? 'Receive them now' : 'Try Again'}
            icon="refresh"
            busy={isReceiving}
            onPress={tryAgain}
          />
          <Button
            kind="plain"
            label={isFromBefore ? 'No longer needed' : 'Choose another patient'}
            disabled={isReceiving}
            onPress={giveUp}
          />
        </Notice>
      ) : mode === 'browse' ? (
        <IncomingUnits eventId={eventId} isReceiving={isReceiving} onReceive={receive} />
      ) : (
        <Column gap="md" justify="center" style={{ flexGrow: 1 }}>
          <Way
            icon="qr-code"
            color={colors.hvRed}
            label="Scan transfer code"
            onPress={() => setMode('scan')}
          />
          <Way
            icon="list"
            color={colors.hvBlue}
            label="Browse active units"
            onPress={() => setMode('browse')}
          />
        </Column>
      )}
    </Screen>
  );
}

interface WayProps {
  icon: IconName;
  color: ColorValue;
  label: string;
  onPress: () => void;
}

function Way({ icon, color, label, onPress }: WayProps) {
  return (
    <TouchableCard onPress={onPress} style={{ minHeight: 180, padding: spacing.lg }}>
      <Column center gap="md">
        <IconDisc icon={icon} color={color} size={80} />
        <Text size="headline" weight="bold" align="center">
          {label}
        </Text>
      </Column>
    </TouchableCard>
  );
}
