import { useNavigation } from '@react-navigation/native';

import { editedParam, navigateBackWithParams } from '@/components/editors/editorHandBack';
import { useForm, type Form, type FormOptions } from '@/components/forms/useForm';

/** A form that hands what was stored back to the screen below. */
export function useCreation<Values extends object, Stored extends { id: string; label: string }>(
  fieldKey: string,
  before: Values,
  store: (changes: Partial<Values>, values: Values, id: string) => Promise<Stored>,
  options: FormOptions<Values, Stored>,
): Form<Values> {
  const navigation = useNavigation();
  return useForm(before, store, {
    failureTitle: 'Error',
    ...options,
    then: (stored) => navigateBackWithParams(navigation, { [editedParam(fieldKey)]: JSON.stringify(stored) }),
  });
}
