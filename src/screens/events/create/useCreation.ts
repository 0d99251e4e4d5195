import { useNavigation } from '@react-navigation/native';
import { useRef } from 'react';

import { editedParam, navigateBackWithParams } from '@/components/editors/editorHandBack';
import { useForm, type Form } from '@/components/forms/useForm';

/** A form whose `save` also closes it, and hands what was stored back to the screen below. */
export function useCreation<Values extends object>(
  fieldKey: string,
  before: Values,
  store: (changes: Partial<Values>) => Promise<{ id: string; label: string }>,
  failureMessage: string,
): Form<Values> {
  const navigation = useNavigation();
  const stored = useRef('');
  const form = useForm(
    before,
    async (changes) => {
      stored.current = JSON.stringify(await store(changes));
    },
    { failureTitle: 'Error', failureMessage },
  );

  async function save() {
    const isSaved = await form.save();
    if (isSaved) {
      form.leave(() => navigateBackWithParams(navigation, { [editedParam(fieldKey)]: stored.current }));
    }
    return isSaved;
  }
  return { ...form, save };
}
