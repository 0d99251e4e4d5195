import { setStringAsync } from 'expo-clipboard';
import { useState } from 'react';

import { Column, Row } from '../basics/Box';
import { Text } from '../basics/Text';
import { TextButton } from '../basics/TextButton';
import { useDraft } from '../forms/useDraft';

import { AttachmentStrip } from './composer/AttachmentStrip';
import { useAttachments } from './composer/useAttachments';

const NOTHING = { text: '' };

/**
 * What the user was writing when the conversation was closed to new messages. They may need it elsewhere, such as in the
 * chart.
 */
export function LeftDraft({ draftKey }: { draftKey: string }) {
  const [draft, setDraft] = useState(NOTHING);
  const { attachments, remove, restore } = useAttachments();
  useDraft(draftKey, { ...draft, attachments }, ({ attachments: kept, ...words }) => {
    setDraft(words);
    restore(kept);
  });
  function discard() {
    setDraft(NOTHING);
    attachments.forEach(remove);
  }

  if (!draft.text.trim() && attachments.length === 0) return null;
  return (
    <Column gap="xs" padX="md">
      <Text size="note" color="textSecondary">
        You were writing:
      </Text>
      {draft.text !== '' && (
        <Text selectable numberOfLines={2}>
          {draft.text}
        </Text>
      )}
      {attachments.length > 0 && <AttachmentStrip attachments={attachments} onRemove={remove} />}
      <Row gap="lg">
        {draft.text !== '' && (
          <TextButton size="label" label="Copy" onPress={() => void setStringAsync(draft.text)} />
        )}
        <TextButton size="label" color="textSecondary" label="Discard" onPress={discard} />
      </Row>
    </Column>
  );
}
