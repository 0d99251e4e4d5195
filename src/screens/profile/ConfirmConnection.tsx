import { sendConnectionRequest, type ScannedPerson } from '@/api/digitalId';
import { Button } from '@/components/basics/Button';
import { Text } from '@/components/basics/Text';
import { useSending } from '@/components/forms/useSending';
import { ScannedPersonCard } from '@/components/people/ScannedPersonCard';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { useAuth } from '@/contexts/session/AuthProvider';

import { DivisionPill } from './DivisionPill';

interface ConfirmConnectionProps {
  person: ScannedPerson;
  onCancel: () => void;
  onSent: () => void;
}

export function ConfirmConnection({ person, onCancel, onSent }: ConfirmConnectionProps) {
  const { user } = useAuth();
  const { isSending, run } = useSending();
  const { firstName, division } = person;

  const send = () =>
    run(async () => (user ? sendConnectionRequest(user.token, user.userId, person) : false), {
      failureTitle: 'Request Failed',
      failureMessage: 'Unable to send connection request. Please try again.',
      success: ({ isAccepted }) =>
        isAccepted
          ? ["You're connected", `You and ${firstName} can message each other now.`]
          : [
              'Request Sent!',
              `Your connection request has been sent to ${firstName}. You'll be able to message them once they accept.`,
            ],
      then: onSent,
    });

  return (
    <Screen
      maxWidth={FRAME_WIDTHS.narrow}
      header={<ScreenHeader title="Confirm Connection" onClose={isSending ? undefined : onCancel} />}
    >
      <ScannedPersonCard person={person}>
        {division && <DivisionPill division={division} />}
        <Text align="center">{`Send a connection request to message ${firstName}?`}</Text>
      </ScannedPersonCard>
      <Button label="Send Request" icon="person-add" busy={isSending} onPress={send} />
      <Button kind="secondary" label="Cancel" disabled={isSending} onPress={onCancel} />
    </Screen>
  );
}
