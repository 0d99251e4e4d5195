import { useState } from 'react';

import { missingOfReason } from '@/api/shifts/offSchedule';
import { Badge } from '@/components/basics/Badge';
import { Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Text } from '@/components/basics/Text';
import { FormField } from '@/components/fields/FormField';
import { useFocusOnOpen } from '@/components/fields/useFocusOnOpen';
import { useDraft } from '@/components/forms/useDraft';
import { useLeaveGuard } from '@/components/forms/useLeaveGuard';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { ErrorBanner } from '@/components/states/ErrorBanner';
import { useBlockAutoReload } from '@/contexts/useBlockAutoReload';

interface ReasonScreenProps {
  title: string;
  /** How far off the schedule it is. */
  badge: string;
  explainer: string;
  placeholder: string;
  submitLabel: string;
  isOptional?: boolean;
  /** Names what the reason is for, so that it comes back after a restart. */
  draftKey: string;
  /** What went wrong, or null when it is done. It never fails. */
  onSubmit: (reason: string) => Promise<string | null>;
  onDone: () => void;
  onClose: () => void;
}

/** Asks why somebody comes or goes off schedule, and then checks them in or out. */
export function ReasonScreen({
  title,
  isOptional = false,
  draftKey,
  onSubmit,
  ...screen
}: ReasonScreenProps) {
  const [text, setText] = useState('');
  const [isSubmitting, setSubmitting] = useState(false);
  const [error, setError] = useState<string | null>(null);
  const field = useFocusOnOpen();
  const dropDraft = useDraft(draftKey, text, setText);
  const leave = useLeaveGuard(text.trim() !== '', { onDiscard: dropDraft });
  useBlockAutoReload();

  const missing = missingOfReason(text);
  const isReady = isOptional || missing === 0;

  async function submit() {
    if (isSubmitting || !isReady) return;
    setSubmitting(true);
    setError(null);
    const problem = await onSubmit(text.trim());
    setSubmitting(false);
    setError(problem);
    if (problem !== null) return;
    dropDraft();
    leave(screen.onDone);
  }

  return (
    <Screen
      maxWidth={FRAME_WIDTHS.narrow}
      header={<ScreenHeader title={title} centered onBack={isSubmitting ? undefined : screen.onClose} />}
      footer={
        <>
          <ErrorBanner message={error} />
          <Button
            label={screen.submitLabel}
            busy={isSubmitting}
            disabled={!isReady}
            onPress={() => void submit()}
          />
        </>
      }
    >
      <Row>
        <Badge icon="time" label={screen.badge} tone="alert" />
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
        disabled={isSubmitting}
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
