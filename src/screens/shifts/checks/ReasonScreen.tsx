import { useState } from 'react';

import { formatOffSchedule, missingOfReason } from '@/api/shifts/offSchedule';
import { Badge } from '@/components/basics/Badge';
import { Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Text } from '@/components/basics/Text';
import { FormField } from '@/components/fields/FormField';
import { useFocusOnOpen } from '@/components/fields/useFocusOnOpen';
import { useSave } from '@/components/forms/useSave';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { ErrorBanner } from '@/components/states/ErrorBanner';
import { useServerNow } from '@/contexts/data/useServerNow';
import { useBlockAutoReload } from '@/contexts/useBlockAutoReload';

const MINUTE_MS = 60_000;

interface ReasonScreenProps {
  title: string;
  /** How early or late the check-in or check-out was when the screen opened. */
  minutes: number;
  word: 'early' | 'late';
  explainer: string;
  placeholder: string;
  submitLabel: string;
  isOptional?: boolean;
  /** The key under which the phone keeps the reason until it is sent. */
  draftKey: string;
  /** Resolves to null when it is done, to a message if it failed, and to '' if the user changed their mind. */
  onSubmit: (reason: string) => Promise<string | null>;
  onDone: () => void;
  onClose: () => void;
}

/** Asks why somebody comes or goes off schedule, and then checks them in or out. */
export function ReasonScreen({
  title,
  minutes,
  word,
  isOptional = false,
  draftKey,
  onSubmit,
  ...screen
}: ReasonScreenProps) {
  const [text, setText] = useState('');
  const [error, setError] = useState<string | null>(null);
  const field = useFocusOnOpen();
  const { save, isSending } = useSave(
    async () => {
      setError(null);
      const problem = await onSubmit(text.trim());
      if (problem === null) return null;
      setError(problem);
      return false;
    },
    { entry: [text, setText], hasChanges: text.trim() !== '', draftKey, then: screen.onDone },
  );
  useBlockAutoReload();
  const badge = useOffSchedule(minutes, word);

  const missing = missingOfReason(text);
  const isReady = isOptional || missing === 0;

  return (
    <Screen
      maxWidth={FRAME_WIDTHS.narrow}
      header={<ScreenHeader title={title} onBack={isSending ? undefined : screen.onClose} />}
      footer={
        <>
          <ErrorBanner message={error} />
          <Button
            label={screen.submitLabel}
            busy={isSending}
            disabled={!isReady}
            onPress={() => void save()}
          />
        </>
      }
    >
      <Row>
        <Badge icon="time" label={badge} tone="alert" />
      </Row>
      <Text>{screen.explainer}</Text>
      <FormField
        ref={field}
        label="Reason"
        hidesLabel
        multiline
        value={text}
        onChangeText={setText}
        placeholder={screen.placeholder}
        disabled={isSending}
        helperText={
          isOptional
            ? "Optional · skip and submit if you'd rather not say"
            : missing > 0
              ? `${missing} more characters needed`
              : 'Looks good.'
        }
        helperTextColor={!isOptional && missing > 0 ? 'destructive' : 'textQuiet'}
      />
    </Screen>
  );
}

/** Such as "8 min late". The minutes go on counting while the screen is open. */
function useOffSchedule(minutes: number, word: 'early' | 'late'): string {
  const now = useServerNow();
  const [openedAt] = useState(now);
  const passed = Math.floor((now - openedAt) / MINUTE_MS);
  return formatOffSchedule(word === 'late' ? minutes + passed : minutes - passed, word);
}
