import { useState, useSyncExternalStore } from 'react';

import { Button } from '../basics/Button';
import { Text } from '../basics/Text';
import { FormField } from '../fields/FormField';
import { useFocusOnOpen } from '../fields/useFocusOnOpen';
import { useDraft } from '../forms/useDraft';
import { firstQuestion, watchQuestions, type OpenQuestion } from './askForText';
import { Dialog } from './Dialog';

/** Draws the questions of `askForText`. It stands once, above all screens. */
export function TextQuestionHost() {
  const question = useSyncExternalStore(watchQuestions, firstQuestion, firstQuestion);
  return question && <QuestionDialog key={question.id} question={question} />;
}

function QuestionDialog({ question }: { question: OpenQuestion }) {
  const { title, message, label, confirmLabel = 'OK', multiline, isOptional } = question;
  const [text, setText] = useState(question.text ?? '');
  const dropDraft = useDraft(question.draftKey, text, setText);
  const field = useFocusOnOpen();
  function answer(given: string | null) {
    dropDraft();
    question.answer(given);
  }
  const isAnswered = isOptional || text.trim() !== '';
  const confirm = () => isAnswered && answer(text.trim());
  const cancel = () => answer(null);
  return (
    <Dialog title={title} onClose={cancel}>
      {message && <Text color="textSecondary">{message}</Text>}
      <FormField
        ref={field}
        label={label ?? 'Your answer'}
        hidesLabel={!label}
        value={text}
        onChangeText={setText}
        placeholder={question.placeholder}
        maxLength={question.maxLength}
        multiline={multiline}
        returnKeyType={multiline ? 'default' : 'done'}
        onSubmitEditing={multiline ? undefined : confirm}
      />
      <Button label={confirmLabel} disabled={!isAnswered} onPress={confirm} />
      <Button kind="plain" label="Cancel" onPress={cancel} />
    </Dialog>
  );
}
