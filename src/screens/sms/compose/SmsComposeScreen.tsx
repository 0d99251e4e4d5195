/*
 * Leads through three steps to a new conversation by text: the recipient, the team, and the
 * message. All that the user has entered lives in one draft, and the steps only report choices
 * that change it. The last step sends either the typed text through `save` or a request to confirm
 * a shift through `finish`, and both then open the thread. Shift confirmations are offered only
 * for some teams, and only if there is a shift to confirm.
 */
import { useState } from 'react';

import { contactOf } from '@/api/texting/contacts';
import { sendSms } from '@/api/texting/send';
import {
  renderShiftConfirmationBody,
  sendShiftConfirmationSms,
  type UnconfirmedShift,
} from '@/api/texting/shiftConfirmation';
import { Column } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Card } from '@/components/basics/Card';
import { IconText } from '@/components/basics/IconText';
import { SectionTitle } from '@/components/basics/SectionTitle';
import { Text } from '@/components/basics/Text';
import { FormField } from '@/components/fields/FormField';
import { Segments } from '@/components/fields/Segments';
import { useSave } from '@/components/forms/useSave';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { AccessDenied } from '@/components/states/AccessDenied';
import { StepDots } from '@/components/steps/StepDots';
import { useSystemBack } from '@/components/steps/useSystemBack';
import { useChatTab } from '@/contexts/chat/ChatTabProvider';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useAuth } from '@/contexts/session/AuthProvider';
import type { ScreenProps } from '@/lib/navigation/routes';

import type { SmsRoutes } from '../routes';
import { ShiftFacts } from '../ShiftFacts';
import { senderOf, useShiftToConfirm } from '../shiftToConfirm';

import { ChannelStep } from './ChannelStep';
import { RecipientStep, type Recipient } from './RecipientStep';

/**
 * The field accepts no more than this, and the counter below it shows the same limit.
 */
const MAX_LETTERS = 1600;
/** In a new conversation, only these teams can ask a provider to confirm a shift. */
const SHIFT_CHANNELS = ['sch', 'fest'];
/**
 * The order counts: the index of a step gives its dot and tells whether there is a step to go back
 * to.
 */
const STEPS = ['recipient', 'channel', 'compose'] as const;

/**
 * The step is part of the draft, so an entry that is restored continues where it was left.
 */
interface Draft {
  step: (typeof STEPS)[number];
  recipient: Recipient | null;
  channelTag: string;
  message: string;
}

type SmsComposeProps = ScreenProps<SmsRoutes, 'SmsCompose'>;

/** Begins a conversation by text: with whom, from which team, and what about. */
export function SmsComposeScreen(props: SmsComposeProps) {
  const { showSmsTab, smsAccessLoading } = useChatTab();
  // While access is still loading the form is shown, so that a user with permission doesn't
  // briefly see the refusal.
  if (!showSmsTab && !smsAccessLoading) {
    return <AccessDenied feature="SMS" message="You do not have permission to send SMS messages." />;
  }
  // A component of its own, because its hooks couldn't follow the early return above.
  return <Compose {...props} />;
}

function Compose({ route, navigation }: SmsComposeProps) {
  // Text that was forwarded from elsewhere only fills in the message. The recipient and the team
  // are still chosen step by step.
  const forwarded = route.params?.prefillBody;
  const [draft, setDraft] = useState<Draft>({
    step: 'recipient',
    recipient: null,
    channelTag: '',
    message: forwarded ?? '',
  });
  const { step, recipient, channelTag, message } = draft;
  const phone = recipient?.phone ?? '';
  // Merges into the latest draft and not into the one of this render, so that two changes in a row
  // don't undo each other.
  const change = (changes: Partial<Draft>) => setDraft((before) => ({ ...before, ...changes }));
  /** A colleague's number may be found after the user has gone on with another one. */
  const choose = (chosen: Recipient) =>
    setDraft((before) =>
      before.step === 'recipient' ? { ...before, recipient: chosen, step: 'channel' } : before,
    );
  // Replaces this screen, so that going back from the thread doesn't lead to the finished form.
  const openThread = () => navigation.replace('SmsThread', { channelTag, phoneNumber: phone });

  // The id goes along as the idempotency key, which lets a repeated request be recognized as the
  // same text. A forwarded text has a draft key of its own, so it neither overwrites the usual
  // unfinished message nor is replaced by it. `isSending` is shared with the confirmation below,
  // since that goes through `finish` of the same hook.
  const { save, finish, isSending } = useSave(
    (id) => sendSms({ to: phone, message: message.trim(), channelTag, idempotencyKey: id }),
    {
      entry: [draft, setDraft],
      // The user can leave without a question, since the text is kept as a draft.
      hasChanges: false,
      draftKey: forwarded === undefined ? 'sms_new' : `sms_forwarded_${forwarded}`,
      isNew: true,
      failureTitle: 'Send Failed',
      then: openThread,
    },
  );

  const place = STEPS.indexOf(step);
  // One step back at a time. Leaving the choice of the team drops the recipient, while leaving the
  // message keeps the team and the text.
  const goBack = () => {
    if (step === 'recipient') navigation.goBack();
    else if (step === 'channel') change({ step: 'recipient', recipient: null });
    else change({ step: 'channel' });
  };
  // On the first step the system's own back action is left alone. After that it does the same as
  // the button in the header.
  useSystemBack(place > 0, goBack);

  return (
    <Screen
      header={
        <>
          <ScreenHeader
            title="New SMS"
            {...(step === 'recipient' ? { onClose: goBack } : { onBack: goBack })}
          />
          <StepDots step={place} count={STEPS.length} />
        </>
      }
    >
      {step === 'recipient' || !recipient ? (
        <RecipientStep onChoose={choose} />
      ) : step === 'channel' ? (
        <ChannelStep
          chosen={channelTag}
          recipient={recipient}
          onClear={goBack}
          onChoose={(tag) => change({ channelTag: tag, step: 'compose' })}
        />
      ) : (
        <>
          <Card>
            <Text>{`To: ${recipient.name}`}</Text>
            <Text color="textSecondary">{`From: #${channelTag}`}</Text>
          </Card>
          <ComposeStep
            recipient={recipient}
            channelTag={channelTag}
            message={message}
            onChange={(text) => change({ message: text })}
            isSending={isSending}
            onSend={() => void save()}
            onAsk={(request) =>
              void finish(request, {
                failureTitle: 'Error',
                failureMessage: 'Failed to send confirmation request.',
                then: openThread,
              })
            }
          />
        </>
      )}
    </Screen>
  );
}

/**
 * The message belongs to the owner's draft, so it survives a step back. Only the choice between
 * message and confirmation is kept inside this step.
 */
interface ComposeStepProps {
  recipient: Recipient;
  channelTag: string;
  message: string;
  onChange: (message: string) => void;
  isSending: boolean;
  onSend: () => void;
  /** Asks the recipient to confirm their shift, by the given request. */
  onAsk: (request: () => Promise<void>) => void;
}

function ComposeStep({
  recipient,
  channelTag,
  message,
  onChange,
  isSending,
  onSend,
  onAsk,
}: ComposeStepProps) {
  const { phone } = recipient;
  // The contact is loaded only for the teams that may ask. For any other team nothing is read.
  const { data: contact } = useLoaded(SHIFT_CHANNELS.includes(channelTag) ? contactOf(phone) : null);
  const shift = useShiftToConfirm(contact, phone);
  // Counts only as long as there is a shift that hasn't been asked about. Once the shift is marked
  // as asked, the message field returns, whatever is stored here.
  const [isAsking, setAsking] = useState(false);
  return (
    <>
      {shift?.isAsked && (
        <IconText icon="checkmark-circle" iconColor="success">
          Confirmation request already sent for this shift
        </IconText>
      )}
      {shift && !shift.isAsked && (
        <Segments
          label="What to send"
          value={isAsking ? 'confirmation' : 'message'}
          onChange={(mode) => setAsking(mode === 'confirmation')}
          options={[
            { key: 'message', label: 'Message' },
            { key: 'confirmation', label: 'Shift Confirmation' },
          ]}
        />
      )}
      {isAsking && shift && !shift.isAsked ? (
        <Confirmation
          shift={shift}
          recipient={recipient}
          channelTag={channelTag}
          isSending={isSending}
          onAsk={onAsk}
        />
      ) : (
        <>
          <FormField
            label="Message"
            hidesLabel
            multiline
            placeholder="Type your message..."
            maxLength={MAX_LETTERS}
            value={message}
            onChangeText={onChange}
            helperText={`${message.length}/${MAX_LETTERS}`}
          />
          <Button
            icon="send"
            label="Send SMS"
            disabled={message.trim() === ''}
            busy={isSending}
            onPress={onSend}
          />
        </>
      )}
    </>
  );
}

interface ConfirmationProps extends Pick<
  ComposeStepProps,
  'recipient' | 'channelTag' | 'isSending' | 'onAsk'
> {
  shift: UnconfirmedShift;
}

/**
 * Shows the confirmation before it is sent. The preview and the request use the same shift, first
 * name and sender, so a change to one has to be made to the other.
 */
function Confirmation({ shift, recipient, channelTag, isSending, onAsk }: ConfirmationProps) {
  // A typed number has no name, so the greeting says "there". "Grace Lin" becomes "Grace".
  const firstName = recipient.name === recipient.phone ? 'there' : recipient.name.split(' ')[0]!;
  const sender = senderOf(useAuth().user);
  // The preview shows dots for the code, and the request below passes no code along.
  const words = { firstName, senderName: sender.firstName, shift, code: '•••' };
  // Only a function at this point. Nothing is sent until the button hands it to `onAsk`, which
  // runs it with the error texts and then opens the thread.
  const request = () =>
    sendShiftConfirmationSms({ phone: recipient.phone, channelTag, shift, firstName, sender });
  return (
    <Column gap="md">
      <ShiftFacts shift={shift} />
      <SectionTitle title="Message Preview" />
      <Card>
        <Text>{renderShiftConfirmationBody(words)}</Text>
      </Card>
      <Button icon="send" label="Send Confirmation Request" busy={isSending} onPress={() => onAsk(request)} />
    </Column>
  );
}
