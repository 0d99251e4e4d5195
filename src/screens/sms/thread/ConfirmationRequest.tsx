import { useState } from 'react';
import { ScrollView } from 'react-native';

import type { SmsContact } from '@/api/texting/contacts';
import { sendShiftConfirmationSms, type UnconfirmedShift } from '@/api/texting/shiftConfirmation';
import { Column, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { useSending } from '@/components/forms/useSending';
import { RisingSheet } from '@/components/overlays/RisingSheet';
import { useAuth } from '@/contexts/session/AuthProvider';
import { formatDay } from '@/lib/time/days';
import { feel } from '@/services/device/feel';

import { ShiftFacts } from '../ShiftFacts';
import { senderOf, useShiftToConfirm } from '../shiftToConfirm';

interface ConfirmationRequestProps {
  contact: SmsContact;
  phone: string;
  channelTag: string;
}

/** Offers to ask a provider to confirm their next shift, or says that they were asked. */
export function ConfirmationRequest({ contact, phone, channelTag }: ConfirmationRequestProps) {
  const { user } = useAuth();
  const shift = useShiftToConfirm(contact, phone);
  const [isOpen, setOpen] = useState(false);
  if (!shift) return null;
  if (shift.isAsked) {
    return (
      <Row gap="sm" padX="md" padY={12} background="card">
        <Icon name="checkmark-circle" color="success" />
        <Text fill size="label">
          Confirmation request sent
        </Text>
      </Row>
    );
  }
  return (
    <>
      <Touchable onPress={() => setOpen(true)}>
        <Row gap="sm" padX="md" padY="sm" background="card">
          <Icon name="calendar" color="accent" />
          <Column fill gap={2}>
            <Text size="label" weight="semiBold" color="accent">
              Request Shift Confirmation
            </Text>
            <Text size="note" color="textSecondary" numberOfLines={1}>
              {`${shift.eventName} · ${formatDay(shift.startDate, 'Mon, Jan 5', shift.timeZone)}`}
            </Text>
          </Column>
          <Icon name="chevron-forward" color="accent" />
        </Row>
      </Touchable>
      <RisingSheet visible={isOpen} onClose={() => setOpen(false)}>
        <Request
          shift={shift}
          name={contact.displayName}
          onClose={() => setOpen(false)}
          send={() =>
            sendShiftConfirmationSms({
              phone,
              channelTag,
              shift,
              firstName: contact.displayName?.split(' ')[0] || 'there',
              sender: senderOf(user),
            })
          }
        />
      </RisingSheet>
    </>
  );
}

interface RequestProps {
  shift: UnconfirmedShift;
  name: string | null;
  send: () => Promise<void>;
  onClose: () => void;
}

function Request({ shift, name, send, onClose }: RequestProps) {
  const { isSending, run } = useSending();
  const request = () =>
    run(send, {
      failureTitle: 'Error',
      failureMessage: 'Failed to send confirmation request',
      then() {
        feel('success');
        onClose();
      },
    });
  return (
    <ScrollView style={{ flexShrink: 1 }}>
      <Column pad="md" gap="md">
        <Text size="heading" weight="semiBold" align="center" heading={2}>
          Request Shift Confirmation
        </Text>
        <ShiftFacts shift={shift} />
        <Text color="textSecondary">
          {`This will send an SMS asking ${name ?? 'this provider'} to confirm their shift. They can reply with the code in it, or confirm in the app.`}
        </Text>
        <Button label="Send Request" busy={isSending} onPress={() => void request()} />
        <Button kind="plain" label="Cancel" onPress={onClose} />
      </Column>
    </ScrollView>
  );
}
