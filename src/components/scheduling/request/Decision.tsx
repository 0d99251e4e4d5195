import { useState } from 'react';
import { View } from 'react-native';

import { useOneAtATime } from '@/lib/state/useOneAtATime';
import { Column, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { FramedTextField } from '@/components/fields/TextField';
import { useDraft } from '@/components/forms/useDraft';

export interface DecisionProps {
  requestId: string;
  /** Both functions return whether the decision was carried out, and tell the user about it themselves. */
  onApprove: (requestId: string) => Promise<boolean>;
  onReject: (requestId: string, reason?: string) => Promise<boolean>;
}

const MAX_REASON_LENGTH = 300;

/** A request is granted at once, and refused after a chance to say why. */
export function Decision({ requestId, onApprove, onReject }: DecisionProps) {
  const [isRejecting, setRejecting] = useState(false);
  const [reason, setReason] = useState('');
  const [isBusy, run] = useOneAtATime();
  // The reason is kept as a draft. A scheduler who follows a notification in the middle of a sentence finds it when they
  // come back.
  const dropDraft = useDraft(`rejection of ${requestId}`, reason, (draft) => {
    setReason(draft);
    setRejecting(true);
  });

  function close() {
    dropDraft();
    setRejecting(false);
    setReason('');
  }

  async function reject() {
    const isDone = await run(() => onReject(requestId, reason.trim() || undefined));
    // After a failure, the typed reason stays for another try.
    if (isDone) close();
  }

  if (isRejecting) {
    return (
      <Column gap="sm">
        <FramedTextField
          multiline
          accessibilityLabel="Reason for rejection"
          placeholder="Reason for rejection (optional)"
          maxLength={MAX_REASON_LENGTH}
          value={reason}
          editable={!isBusy}
          onChangeText={setReason}
          style={{ minHeight: 88 }}
        />
        <Row wrap gap="sm">
          <View style={HALF}>
            <Button
              kind="plain"
              label="Cancel"
              accessibilityLabel="Cancel the rejection"
              disabled={isBusy}
              onPress={close}
            />
          </View>
          <View style={HALF}>
            <Button kind="stop" label="Confirm Rejection" busy={isBusy} onPress={() => void reject()} />
          </View>
        </Row>
      </Column>
    );
  }
  return (
    <Row wrap gap="sm">
      <View style={HALF}>
        <Button
          kind="go"
          icon="checkmark"
          label="Approve"
          busy={isBusy}
          onPress={() => void run(() => onApprove(requestId))}
        />
      </View>
      <View style={HALF}>
        <Button
          kind="destructive"
          icon="close"
          label="Reject"
          disabled={isBusy}
          onPress={() => setRejecting(true)}
        />
      </View>
    </Row>
  );
}

const HALF = { flexGrow: 1, flexBasis: 130 } as const;
