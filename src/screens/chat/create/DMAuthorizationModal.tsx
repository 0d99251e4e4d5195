import { useEffect, useRef, useState } from 'react';

import {
  authorizeDMPair,
  syncConnectionToSupabase,
  validateManualId,
  validateQRCode,
  type MeetingMethod,
} from '@/api/chat/connections';
import type { ChatUserSummary } from '@/api/chat/types';
import { Column, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Chip } from '@/components/basics/Chip';
import { Text } from '@/components/basics/Text';
import { CameraAccessNotice } from '@/components/codes/CameraAccessNotice';
import { CodeCamera, ScanFrame } from '@/components/codes/CodeCamera';
import { useCameraAccess } from '@/components/codes/useCameraAccess';
import { PersonPicture } from '@/components/conversation/PersonPicture';
import { FormField } from '@/components/fields/FormField';
import { SheetModal } from '@/components/overlays/SheetModal';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { useResponsive } from '@/components/screen/useResponsive';
import { ErrorBanner } from '@/components/states/ErrorBanner';
import { LoadingState } from '@/components/states/LoadingState';
import type { LegacyUserId } from '@/lib/ids';
import { messageOf, formatErrorForUser } from '@/lib/text/errorText';

const MANUAL_ID_LENGTH = 8;
/** Below this height, as on a phone on its side, the camera stands beside the person. */
const MIN_HEIGHT = 480;

interface DMAuthorizationModalProps extends MeetingProps {
  visible: boolean;
}

interface MeetingProps {
  targetUser: Pick<ChatUserSummary, 'id' | 'displayName' | 'bubbleUserId' | 'avatarUrl'>;
  currentUserId: LegacyUserId;
  onClose: () => void;
  /** Called once the server knows that the two colleagues have met. The caller hides the sheet. */
  onAuthorized: () => void;
}

/** Asks for the card of somebody whom a junior colleague wants to write to for the first time. */
export function DMAuthorizationModal({ visible, ...meeting }: DMAuthorizationModalProps) {
  return (
    <SheetModal visible={visible} onRequestClose={meeting.onClose} backgroundColor="background">
      <Meeting {...meeting} />
    </SheetModal>
  );
}

function Meeting({ targetUser, currentUserId, onClose, onAuthorized }: MeetingProps) {
  const [tab, setTab] = useState<'scan' | 'manual'>('scan');
  const [error, setError] = useState<string | null>(null);
  const [isVerifying, setVerifying] = useState(false);
  const firstName = targetUser.displayName.split(' ')[0]!;

  /** Whoever closes the sheet while the server is asked doesn't want to write any more. */
  const isOpen = useRef(true);
  useEffect(() => {
    isOpen.current = true;
    return () => {
      isOpen.current = false;
    };
  }, []);

  async function confirm(method: MeetingMethod) {
    setError(null);
    setVerifying(true);
    try {
      await syncConnectionToSupabase(targetUser.id, method);
      await authorizeDMPair(currentUserId, targetUser.bubbleUserId, method);
      if (isOpen.current) onAuthorized();
    } catch (failure) {
      console.warn('[DMAuth] Failed to sync connection to Supabase:', messageOf(failure));
      setError(formatErrorForUser(failure, 'This could not be confirmed. Please try again.'));
    } finally {
      setVerifying(false);
    }
  }

  async function scan(code: string) {
    const result = validateQRCode(code, targetUser.bubbleUserId);
    if (result.valid) await confirm('qr_scan');
    else setError(result.error);
  }

  async function submit(typedId: string) {
    if (validateManualId(typedId, targetUser.bubbleUserId)) await confirm('manual_id');
    else setError('ID does not match. Please check and try again.');
  }

  function open(next: typeof tab) {
    setTab(next);
    setError(null);
  }

  const isLow = useResponsive().height < MIN_HEIGHT;
  const about = (
    <Column gap="md" fill={isLow}>
      <Column align="center" gap="sm">
        <PersonPicture name={targetUser.displayName} avatarUrl={targetUser.avatarUrl} size={72} />
        <Text size="title" weight="semiBold" align="center" heading={2}>
          {targetUser.displayName}
        </Text>
        <Text color="textSecondary" align="center">
          To start a direct message, verify your connection in person
        </Text>
      </Column>
      <Row role="tablist" gap="sm" justify="center" wrap>
        <Chip
          role="tab"
          icon="qr-code"
          label="Scan QR"
          selected={tab === 'scan'}
          onPress={() => open('scan')}
        />
        <Chip
          role="tab"
          icon="keypad"
          label="Enter ID"
          selected={tab === 'manual'}
          onPress={() => open('manual')}
        />
      </Row>
      <ErrorBanner message={error} />
    </Column>
  );
  const check =
    tab === 'scan' ? (
      <ScanTab firstName={firstName} isVerifying={isVerifying} onCode={scan} />
    ) : (
      <ManualTab
        firstName={firstName}
        hasError={error !== null}
        isVerifying={isVerifying}
        onChange={() => setError(null)}
        onSubmit={submit}
      />
    );
  return (
    <Screen header={<ScreenHeader title="Authorization Required" onClose={onClose} />}>
      {/* Both layouts share their elements, so that a turned phone keeps what was typed. */}
      <Column gap="md" style={isLow && { flexDirection: 'row', alignItems: 'flex-start' }}>
        {about}
        <Column fill={isLow}>{check}</Column>
      </Column>
    </Screen>
  );
}

interface ScanTabProps {
  firstName: string;
  isVerifying: boolean;
  onCode: (code: string) => Promise<void>;
}

function ScanTab({ firstName, isVerifying, onCode }: ScanTabProps) {
  const access = useCameraAccess();
  const { width, height } = useResponsive();
  const side = Math.min(width - 64, height * (height < MIN_HEIGHT ? 0.6 : 0.4), 340);
  if (access.isGranted === null) return <LoadingState label="Opening the camera" />;
  if (!access.isGranted) {
    return (
      <CameraAccessNotice access={access} reason="To scan their QR code, we need access to your camera." />
    );
  }
  return (
    <Column align="center" gap="md">
      <Column radius="lg" style={{ width: side, height: side, overflow: 'hidden' }}>
        <CodeCamera onCode={onCode}>
          <Column fill center>
            <ScanFrame size={side * 0.7} />
          </Column>
        </CodeCamera>
      </Column>
      {isVerifying ? (
        <LoadingState label="Verifying..." />
      ) : (
        <Text color="textSecondary" align="center">
          {`Ask ${firstName} to show you their Digital ID QR code`}
        </Text>
      )}
    </Column>
  );
}

interface ManualTabProps {
  firstName: string;
  hasError: boolean;
  isVerifying: boolean;
  onChange: () => void;
  onSubmit: (typedId: string) => void;
}

function ManualTab({ firstName, hasError, isVerifying, onChange, onSubmit }: ManualTabProps) {
  const [typedId, setTypedId] = useState('');
  return (
    <Column gap="lg">
      <FormField
        label={`Enter ${firstName}'s 8-character ID`}
        helperText="This ID is shown at the bottom of their Digital ID card"
        placeholder="XXXXXXXX"
        value={typedId}
        onChangeText={(typed) => {
          setTypedId(typed.toUpperCase());
          onChange();
        }}
        maxLength={MANUAL_ID_LENGTH}
        autoCapitalize="characters"
        autoCorrect={false}
        aria-invalid={hasError}
        returnKeyType="done"
        onSubmitEditing={() => typedId.trim() && !isVerifying && onSubmit(typedId)}
      />
      <Button
        label="Verify ID"
        icon="checkmark-circle"
        busy={isVerifying}
        disabled={typedId.length !== MANUAL_ID_LENGTH}
        onPress={() => onSubmit(typedId)}
      />
    </Column>
  );
}
