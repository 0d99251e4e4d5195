import { useFocusEffect } from '@react-navigation/native';
import { useCallback, useState } from 'react';

import { Row } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { TextButton } from '@/components/basics/TextButton';
import { useAuth } from '@/contexts/session/AuthProvider';
import { drafts, ownedKey } from '@/services/drafts';

import { useMomentOf } from './useMomentOf';

interface KeptEntryLineProps<Draft> {
  draftKey: string;
  /** What was entered. */
  name: string;
  /** When it was done for the patient. Null when the chart has it, though no answer told so. */
  timeOf: (draft: Draft) => string | null;
  /** Opens the form, which takes it up. */
  onContinue: () => void;
}

/** Tells that something was entered for a patient which isn't in their chart yet. */
export function KeptEntryLine<Draft>({ draftKey, name, timeOf, onContinue }: KeptEntryLineProps<Draft>) {
  const momentOf = useMomentOf();
  const { user } = useAuth();
  const key = ownedKey(user?.chatUserId, draftKey);
  const [draft, setDraft] = useState<string | null>(null);
  useFocusEffect(
    useCallback(() => {
      let isWanted = true;
      void drafts.read(key).then((found) => isWanted && setDraft(found));
      return () => {
        isWanted = false;
      };
    }, [key]),
  );
  const time = draft && timeOf(JSON.parse(draft) as Draft);
  if (!time) return null;
  return (
    <Row role="status" gap="sm" padX="md" padY="sm" background="surface" border="alert" radius="md">
      <Icon name="alert-circle-outline" size={24} color="alert" />
      <Text fill>{`Not saved yet: ${name} from ${momentOf(time)}.`}</Text>
      <TextButton label="Continue" onPress={onContinue} />
    </Row>
  );
}
