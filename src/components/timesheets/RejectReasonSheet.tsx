/*
 * Lets a reviewer pick one reason from a fixed list and hands it to the caller, who does the
 * actual rejecting. The choice lives in the sheet alone: a tap on a row sets it, the send button
 * stays disabled without it, and each way of cancelling clears it. Whether the sheet shows is up
 * to the caller.
 */
import { useState } from 'react';
import { ScrollView } from 'react-native';

import { REJECT_REASONS, type RejectReason } from '@/api/timesheets/rejectReasons';
import { colors } from '@/theme/tokens';

import { Column, Row } from '../basics/Box';
import { Icon } from '../basics/Icon';
import { IconButton } from '../basics/IconButton';
import { Text } from '../basics/Text';
import { TouchableChoice } from '../basics/TouchableChoice';
import { ReviewSheet, SheetButtons } from '../overlays/ReviewSheet';

interface RejectReasonSheetProps {
  visible: boolean;
  onClose: () => void;
  /**
   * Gets the title along with the id, so the caller needn't look the reason up again.
   */
  onSubmit: (reasonId: string, title: string) => void;
  /** While the entry is being rejected. */
  acting: boolean;
}

/** Asks for the reason of a rejection. If the sheet is closed without one, it forgets the choice. */
export function RejectReasonSheet({ visible, onClose, onSubmit, acting }: RejectReasonSheetProps) {
  // Holds the very object from REJECT_REASONS, since the rows find the chosen one by identity.
  const [chosen, setChosen] = useState<RejectReason | null>(null);

  // The close button, the cancel button and the sheet's own closing all come through here. Sending
  // doesn't, so the choice is still there if the rejection fails and the sheet stays open.
  function close() {
    setChosen(null);
    onClose();
  }
  return (
    <ReviewSheet visible={visible} onClose={close} mostHeight="80%">
      <Row gap="sm">
        <Text fill size="title" weight="bold" heading={1}>
          Reject timesheet
        </Text>
        <IconButton icon="close" label="Close" onPress={close} />
      </Row>
      <ScrollView style={{ flexShrink: 1 }} contentContainerStyle={{ gap: 8 }}>
        <Text color="textQuiet">Choose a reason. The provider will be notified and can resubmit.</Text>
        {REJECT_REASONS.map((reason) => (
          <ReasonRow
            key={reason.id}
            reason={reason}
            isChosen={reason === chosen}
            onPress={() => setChosen(reason)}
          />
        ))}
      </ScrollView>
      <SheetButtons
        label="Send rejection"
        acting={acting}
        disabled={!chosen}
        onPress={() => chosen && onSubmit(chosen.id, chosen.title)}
        onCancel={close}
      />
    </ReviewSheet>
  );
}

interface ReasonRowProps {
  reason: RejectReason;
  isChosen: boolean;
  onPress: () => void;
}

/**
 * Keeps no state of its own: the filled radio button follows isChosen, so two rows can't both look
 * chosen.
 */
function ReasonRow({ reason: { title, sub }, isChosen, onPress }: ReasonRowProps) {
  return (
    <TouchableChoice isChosen={isChosen} background="card" onPress={onPress} style={{ padding: 12 }}>
      <Row gap={12}>
        <Icon
          name={isChosen ? 'radio-button-on' : 'radio-button-off'}
          size={24}
          color={isChosen ? colors.hvRed : 'textMuted'}
        />
        <Column fill>
          <Text weight="bold">{title}</Text>
          <Text size="note" color="textQuiet">
            {sub}
          </Text>
        </Column>
      </Row>
    </TouchableChoice>
  );
}
