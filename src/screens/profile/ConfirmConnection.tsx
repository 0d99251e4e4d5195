import { useState } from 'react';

import { RequestRefusal, sendConnectionRequest, type ScannedPerson } from '@/api/digitalId';
import { Avatar } from '@/components/basics/Avatar';
import { Column } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Text } from '@/components/basics/Text';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { useAuth } from '@/contexts/session/AuthProvider';
import { formatErrorForUser, messageOf } from '@/lib/text/errorText';
import { showAlert } from '@/services/alert';

import { DivisionPill } from './DivisionPill';

interface ConfirmConnectionProps {
  person: ScannedPerson;
  onCancel: () => void;
  onSent: () => void;
}

export function ConfirmConnection({ person, onCancel, onSent }: ConfirmConnectionProps) {
  const { user } = useAuth();
  const [isSending, setSending] = useState(false);
  const { firstName, fullName, photo, role, division } = person;

  async function send() {
    if (!user) return;
    setSending(true);
    try {
      const { isAccepted } = await sendConnectionRequest(user.token, user.userId, person.userId);
      if (isAccepted) {
        const message = `You and ${firstName} can message each other now.`;
        showAlert("You're connected", message, [{ text: 'OK', onPress: onSent }]);
        return;
      }
      const message = `Your connection request has been sent to ${firstName}. You'll be able to message them once they accept.`;
      showAlert('Request Sent!', message, [{ text: 'OK', onPress: onSent }]);
    } catch (error) {
      console.warn('[ScanID] Error sending request:', messageOf(error));
      const reason =
        error instanceof RequestRefusal
          ? error.message
          : formatErrorForUser(error, 'Unable to send connection request. Please try again.');
      showAlert('Request Failed', reason);
    } finally {
      setSending(false);
    }
  }

  return (
    <Screen
      maxWidth={FRAME_WIDTHS.narrow}
      header={<ScreenHeader title="Confirm Connection" onClose={isSending ? undefined : onCancel} />}
    >
      <Column align="center" gap="sm" background="surface" radius="lg" pad="lg">
        <Avatar name={fullName} photo={photo} size={112} />
        <Text size="headline" weight="bold" align="center" heading={2}>
          {fullName}
        </Text>
        {role && (
          <Text color="textSecondary" align="center">
            {role}
          </Text>
        )}
        {division && <DivisionPill division={division} />}
        <Text align="center">{`Send a connection request to message ${firstName}?`}</Text>
      </Column>
      <Button label="Send Request" icon="person-add" busy={isSending} onPress={send} />
      <Button kind="secondary" label="Cancel" disabled={isSending} onPress={onCancel} />
    </Screen>
  );
}
