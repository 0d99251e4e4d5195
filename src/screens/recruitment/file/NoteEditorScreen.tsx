import { useState } from 'react';

import { addCandidateNote } from '@/api/recruitment/candidates';
import { FormField } from '@/components/fields/FormField';
import { useFocusOnOpen } from '@/components/fields/useFocusOnOpen';
import { useSave } from '@/components/forms/useSave';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import type { ScreenProps } from '@/lib/navigation/routes';

import type { RecruitmentRoutes } from '../routes';

export function NoteEditorScreen({
  route,
  navigation,
}: ScreenProps<RecruitmentRoutes, 'RecruitmentNoteEditor'>) {
  const { candidateId } = route.params;
  const [text, setText] = useState('');
  const { save, isSending } = useSave((id) => addCandidateNote(candidateId, text, id), {
    entry: [text, setText],
    draftKey: `note on candidate ${candidateId}`,
    isNew: true,
    failureMessage: 'Could not save the note.',
    then: navigation.goBack,
  });
  return (
    <Screen
      header={
        <ScreenHeader
          title="Add Note"
          onBack={navigation.goBack}
          rightLabel="Save"
          rightDisabled={!text.trim()}
          rightBusy={isSending}
          onRightPress={() => void save()}
        />
      }
    >
      <FormField
        ref={useFocusOnOpen()}
        label="Note"
        hidesLabel
        multiline
        placeholder="Internal note about this candidate…"
        helperText="Notes are visible to the recruitment team in the activity feed."
        value={text}
        onChangeText={setText}
        readOnly={isSending}
        style={{ minHeight: 140 }}
      />
    </Screen>
  );
}
