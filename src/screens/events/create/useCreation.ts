/*
 * Joins useForm to the picker hand-back: the caller's store function does the writing, and what it
 * returns is passed to answer() with the field key.
 */
import { useNavigation } from '@react-navigation/native';

import type { Picker, PickerRoute } from '@/components/editors/pickers';
import { answer } from '@/components/editors/usePicker';
import type { CreatedPlace } from '@/components/scheduling/placePickers';
import { useForm, type Form, type FormOptions } from '@/components/forms/useForm';

/** A form that hands what was stored back to the screen below. */
export function useCreation<Values extends object, Stored extends CreatedPlace>(
  form: Picker<PickerRoute, CreatedPlace>,
  fieldKey: string,
  before: Values,
  store: (changes: Partial<Values>, values: Values, id: string) => Promise<Stored>,
  options: FormOptions<Values, Stored>,
): Form<Values> {
  const navigation = useNavigation();
  return useForm(before, store, {
    failureTitle: 'Error',
    ...options,
    // Placed after the spread, so the options cannot replace the hand-back. The failure title
    // stands before it and is merely a default.
    then: (stored) => answer(navigation, form, fieldKey, stored),
  });
}
