import { Keyboard, type TextInput } from 'react-native';

/** The phone's keyboard would lie over the log. */
export const endLine = (_field: TextInput | null): void => Keyboard.dismiss();
