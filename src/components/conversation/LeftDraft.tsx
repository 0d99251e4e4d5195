import { setStringAsync } from 'expo-clipboard';
import { useState } from 'react';

import { Column, Row } from '../basics/Box';
import { Text } from '../basics/Text';
import { TextButton } from '../basics/TextButton';
import { useDraft } from '../forms/useDraft';

const NOTHING = { text: '' };

/** What was being typed when the conversation closed. Its writer may need it elsewhere, such as in the chart. */
export function LeftDraft({ draftKey }: { draftKey: string }) {
  const [draft, setDraft] = useState(NOTHING);
  useDraft(draftKey, draft, setDraft);
  if (!draft.text.trim()) return null;
  return (
    <Column gap="xs" padX="md">
      <Text size="note" color="textSecondary">
        You were typing:
      </Text>
      <Text selectable numberOfLines={2}>
        {draft.text}
      </Text>
      <Row gap="lg">
        <TextButton size="label" label="Copy" onPress={() => void setStringAsync(draft.text)} />
        <TextButton size="label" color="textSecondary" label="Discard" onPress={() => setDraft(NOTHING)} />
      </Row>
    </Column>
  );
}
