import { useState } from 'react';

import type { ChartTextColumn } from '@/api/charts/chart';
import { smartPhrases } from '@/api/charts/smartPhrases';
import { Column, Row } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { TextField } from '@/components/fields/TextField';
import { useFocusOnOpen } from '@/components/fields/useFocusOnOpen';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { useUnsentLine } from '@/components/states/notSentYet';
import { notes, refusalOf, sendNote, useNote, writeNote, type Note } from '@/contexts/charts/notes';
import { useLoaded } from '@/contexts/data/useLoaded';
import type { ScreenProps } from '@/lib/navigation/routes';
import { showAlert } from '@/services/alert';
import { spacing } from '@/theme/tokens';
import { textSizes } from '@/theme/typography';

import type { ChartRoutes } from '../routes';
import { SmartPhraseSuggestion } from './SmartPhraseSuggestion';
import { triggeredPhrase, withPhrase } from './smartPhrases';
import { useCaret } from './useCaret';
import { useFieldReports } from './useFieldReports';
import { useOpenNote } from './useOpenNote';
import { VoiceRecordButton } from './VoiceRecordButton';

const SAVE_LABELS = {
  idle: 'Save',
  pending: 'Saving…',
  saving: 'Saving…',
  saved: 'Saved',
  error: 'Retry',
} as const;

/** Writes one text of a chart. Changes are sent automatically, even after the user has left the editor. */
export function NarrativeEditorScreen({ route, navigation }: ScreenProps<ChartRoutes, 'NarrativeEditor'>) {
  const { chartId, initialValue, title } = route.params;
  const column = route.params.field as ChartTextColumn;
  const key = useOpenNote(chartId, column, initialValue);
  const note = useNote(chartId, column);
  const text = note?.text ?? initialValue;
  const { data: phrases = [] } = useLoaded(smartPhrases);
  const [dismissedFor, setDismissedFor] = useState<string | null>(null);
  const phrase = text === dismissedFor ? undefined : triggeredPhrase(phrases, text);
  const field = useFocusOnOpen();
  const caret = useCaret(text);
  const readReport = useFieldReports(text);

  async function saveAndLeave() {
    if (await sendNote(key)) {
      if (navigation.isFocused()) navigation.goBack();
    } else if (navigation.isFocused()) {
      showAlert(
        'Save Failed',
        refusalOf(key) ?? 'Your note could not be saved. Please check your connection and try again.',
      );
    }
  }

  return (
    <Screen
      header={
        <ScreenHeader
          title={title}
          onBack={() => navigation.goBack()}
          rightLabel={SAVE_LABELS[note?.status ?? 'idle']}
          onRightPress={() => void saveAndLeave()}
        />
      }
    >
      <UnsavedLine note={note} />
      <SmartPhraseSuggestion
        phrase={phrase}
        onApply={() => {
          const changed = withPhrase(text, phrase!);
          caret.moveToEnd(changed);
          writeNote(key, changed);
          field.current?.focus();
        }}
        onDismiss={() => setDismissedFor(text)}
      />
      <Column
        background="inputBackground"
        border="inputBorder"
        radius="md"
        style={{ flexGrow: 1, minHeight: 200 }}
      >
        <TextField
          ref={field}
          accessibilityLabel={title}
          multiline
          autoCapitalize="sentences"
          value={text}
          placeholder={`Enter ${title.toLowerCase()}...`}
          {...caret.props}
          onChangeText={(typed) => {
            const { before, written } = readReport(typed, notes.find(key)?.text ?? text);
            caret.follow(before, typed);
            writeNote(key, written);
          }}
          style={{
            flexGrow: 1,
            padding: spacing.md,
            fontSize: textSizes.action,
            textAlignVertical: 'top',
            outlineStyle: 'solid',
            outlineWidth: 0,
          }}
        />
        <Row justify="end" pad="sm">
          <VoiceRecordButton chartId={chartId} fieldContext={column} />
        </Row>
      </Column>
    </Screen>
  );
}

function UnsavedLine({ note }: { note: Note | undefined }) {
  const unsentLine = useUnsentLine();
  if (!note?.refusal && !note?.isLate) return null;
  return (
    <Row aria-live="polite" gap="sm">
      <Icon name={note.refusal ? 'alert-circle-outline' : 'cloud-offline-outline'} color="alert" />
      <Text fill size="note" color="textSecondary">
        {note.refusal ?? unsentLine}
      </Text>
    </Row>
  );
}
