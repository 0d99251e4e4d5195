/*
 * Lays out a creation form: a header with back and Save, the fields passed as children, and a
 * spinner with a text while saving. It holds no values itself; the caller's form object does the
 * saving and reports its progress through isSaving, which drives the header, the fields and the
 * spinner together.
 */
import { useNavigation } from '@react-navigation/native';
import type { ReactNode } from 'react';
import { Keyboard } from 'react-native';

import { Row } from '@/components/basics/Box';
import { Spinner } from '@/components/basics/Spinner';
import { Text } from '@/components/basics/Text';
import { FormFields } from '@/components/forms/FormFields';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';

interface CreationFrameProps {
  title: string;
  /**
   * Asking for just these two members lets forms with different values share the frame.
   */
  form: { isSaving: boolean; save: () => Promise<unknown> };
  canSave: boolean;
  savingText: string;
  children: ReactNode;
}

/** A short form that hands back what it has saved. */
export function CreationFrame({ title, form, canSave, savingText, children }: CreationFrameProps) {
  const { goBack } = useNavigation();
  // The promise is dropped on purpose: the frame learns of progress through form.isSaving, and
  // what follows a save is up to the form.
  function save() {
    Keyboard.dismiss();
    void form.save();
  }
  return (
    <Screen
      header={
        <ScreenHeader
          title={title}
          onBack={goBack}
          rightLabel="Save"
          rightDisabled={!canSave}
          rightBusy={form.isSaving}
          onRightPress={save}
        />
      }
    >
      <FormFields isSaving={form.isSaving}>{children}</FormFields>
      {form.isSaving && (
        <Row center gap="sm" aria-live="polite">
          <Spinner />
          <Text size="label" color="textSecondary">
            {savingText}
          </Text>
        </Row>
      )}
    </Screen>
  );
}
