import { CommonActions, useNavigation, useRoute } from '@react-navigation/native';

import { handBack } from './editorHandBack';
import { useOpenField } from './openFields';
import type { Picker, PickerRoute } from './pickers';
import { useEditedField } from './useEditedField';

type Params<Route extends PickerRoute> = Omit<ReactNavigation.RootParamList[Route], 'fieldKey' | 'openedBy'>;

/**
 * Passes on what the user picks for a field of this screen. Returns a function that opens the picker:
 *
 *     const pickVenue = usePicker(searchPicker, 'venue', setVenue);
 *     <EditableRow onPress={() => pickVenue({ title: 'Select Venue', searchType: 'venue' })} … />
 */
export function usePicker<Route extends PickerRoute, Value>(
  { route, slot, read }: Picker<Route, Value>,
  fieldKey: string,
  onAnswer: (value: Value) => void,
): (params: Params<Route>) => void {
  const navigation = useNavigation();
  const { key: openedBy } = useRoute();
  useOpenField(openedBy, fieldKey);
  useEditedField(
    fieldKey,
    (text) => {
      const value = read(text);
      if (value !== undefined) onAnswer(value);
    },
    slot,
  );
  return (params) => navigation.dispatch(CommonActions.navigate(route, { ...params, fieldKey, openedBy }));
}

/** How a picker ends: its opener gets the answer. */
export function answer<Value>(
  navigation: Parameters<typeof handBack>[0],
  { slot, write }: Pick<Picker<PickerRoute, Value>, 'slot' | 'write'>,
  fieldKey: string,
  value: Value,
): void {
  handBack(navigation, slot, { fieldKey, value: write(value) });
}
